import { type JsonRecord, readText } from "../src/base/reading";

/** Money that tills took out of their drawers, or put into them. */
export type DemoExpense = {
  id: number;
  /** What the till calls it, on whichever route. */
  clientExpenseId: string;
  terminalId: string;
  /** The drawer that it came from; undefined without an open one. */
  cashSessionId?: number;
  kind: string;
  /** What it was spent on; only the older route tells. */
  account?: string;
  amount: number;
  note: string;
  occurredAt: string;
  photoUrl: string;
};

export type DemoApproval = { approvedBy: string; approvedAt: string };

/** Books it once; a till that tells it again may only add what was missing. */
export function bookExpense(
  { expenses }: { expenses: DemoExpense[] },
  { photoUrl, account, ...told }: Omit<DemoExpense, "id">,
): { expense: DemoExpense; isKnown: boolean } {
  const known = expenses.find((each) => each.clientExpenseId === told.clientExpenseId);
  if (known) {
    known.photoUrl = photoUrl || known.photoUrl;
    known.account ||= account;
    return { expense: known, isKnown: true };
  }
  const expense = { id: expenses.length + 1, ...told, photoUrl, ...(account && { account }) };
  expenses.push(expense);
  return { expense, isKnown: false };
}

/** Approvals are kept apart: one may come before its expense. */
export function judgeExpense(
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
