import { type JsonRecord, readText } from "../src/base/reading";

/**
 * Money that was taken out of a till's drawer, or put into it. `amount` is below 0 if it was taken
 * out.
 */
export type DemoExpense = {
  id: number;
  /** The till's id for the expense. It is the same on both routes that report expenses. */
  clientExpenseId: string;
  terminalId: string;
  /**
   * The till's cash session that was open when the backend got the expense; undefined if there was
   * none.
   */
  cashSessionId?: number;
  kind: string;
  /**
   * The expense account, such as "Ingredients". It may be missing, because only requests to
   * "v1/push/branch-expenses" contain it.
   */
  account?: string;
  amount: number;
  note: string;
  occurredAt: string;
  photoUrl: string;
};

export type DemoApproval = { approvedBy: string; approvedAt: string };

/**
 * Stores an expense once. If the till reports it again, only a new photo is stored, and the account
 * if it was missing. `isKnown`: the expense was stored before.
 */
export function bookExpense(
  { expenses }: { expenses: DemoExpense[] },
  { photoUrl, account, ...reported }: Omit<DemoExpense, "id">,
): { expense: DemoExpense; isKnown: boolean } {
  const existing = expenses.find((each) => each.clientExpenseId === reported.clientExpenseId);
  if (existing) {
    existing.photoUrl = photoUrl || existing.photoUrl;
    existing.account ||= account;
    return { expense: existing, isKnown: true };
  }
  const expense = { id: expenses.length + 1, ...reported, photoUrl, ...(account && { account }) };
  expenses.push(expense);
  return { expense, isKnown: false };
}

/**
 * Stores or deletes the approval of an expense, if `op` says so. Approvals are stored apart,
 * because one may arrive before its expense.
 */
export function updateExpenseApproval(
  { approvals }: { approvals: Map<string, DemoApproval> },
  clientExpenseId: string,
  { op, approvedBy, approvedAt }: JsonRecord,
): void {
  if (op === "expense-unapprove") approvals.delete(clientExpenseId);
  if (op !== "expense-approve") return;
  approvals.set(clientExpenseId, {
    approvedBy: readText(approvedBy),
    approvedAt: readText(approvedAt),
  });
}
