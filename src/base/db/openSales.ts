/** Whether a sale still waits for money. The backend has many words for how far an order is. */
export const IS_OPEN_SALE = "COALESCE(status, '') NOT IN ('paid', 'void')";

/** The same for a sale that has been read already. */
export function isOpenSale({ status }: { status: string | null }): boolean {
  return status !== "paid" && status !== "void";
}
