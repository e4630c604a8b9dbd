/**
 * SQL condition for sales that still have to be paid. Any status except paid and void counts,
 * because the backend has many names for the others.
 */
export const OPEN_SALE_CONDITION = "COALESCE(status, '') NOT IN ('paid', 'void')";

/** Whether a sale that was already read still has to be paid. */
export function isOpenSale({ status }: { status: string | null }): boolean {
  return status !== "paid" && status !== "void";
}
