/** By which id and as what the backend knows an entry of `tr_branchexpense`. */
export function clientExpenseOf(rowId: string): {
  clientExpenseId: string;
  kind: "EXPENSE" | "PETTY_CASH";
} {
  return rowId.startsWith("EX-")
    ? { clientExpenseId: rowId.slice(3), kind: "EXPENSE" }
    : { clientExpenseId: rowId, kind: "PETTY_CASH" };
}
