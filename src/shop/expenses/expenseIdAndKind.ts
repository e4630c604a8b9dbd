/** Returns the id and the kind under which the backend has a row of `tr_branchexpense`. */
export function expenseIdAndKindOf(rowId: string): {
  clientExpenseId: string;
  kind: "EXPENSE" | "PETTY_CASH";
} {
  return rowId.startsWith("EX-")
    ? { clientExpenseId: rowId.slice(3), kind: "EXPENSE" }
    : { clientExpenseId: rowId, kind: "PETTY_CASH" };
}
