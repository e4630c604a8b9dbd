import { createListeners } from "../../base/listeners";
import { readCount, readText, readWhole } from "../../base/reading";
import { roundHalfUp } from "../../base/rounding";
import { showOnThisDevice } from "./displayBus";

/**
 * A sale that was saved or changed on this device. The kitchen screen, the customer display and the
 * queue board of the same device get it.
 */
export type LocalSaleNotice = {
  salesNum: string;
  /** The client id of the sale, by which the backend recognises it; may be empty. */
  clientId: string;
  total: number;
  discount?: number;
  itemCount: number;
  /** `subtotal`: the price of one piece, rounded to whole units, times `qty`. */
  items: { name: string; qty: number; subtotal: number }[];
};

type SavedSale = Partial<LocalSaleNotice>;

const listeners = createListeners<[LocalSaleNotice]>();

export const subscribeLocalSale = listeners.subscribe;

export function notifySaleSavedLocal(sale: SavedSale): void {
  const salesNum = readText(sale.salesNum).trim();
  if (salesNum === "") return;
  const total = readWhole(sale.total);
  const discountField = sale.discount ? { discount: sale.discount } : {};
  const lines = (sale.items ?? [])
    .filter(({ name }) => readText(name).trim() !== "")
    .map(({ name, qty, subtotal }) => {
      const units = Math.max(1, readWhole(qty));
      const price = roundHalfUp(readCount(subtotal) / units);
      return { name: name.trim(), qty: units, price };
    });
  if (lines.length > 0) {
    const order = {
      type: "order",
      ticket: salesNum,
      items: lines,
      total,
      ...discountField,
    } as const;
    showOnThisDevice({ ...order, status: "open" });
  }
  listeners.notify({
    salesNum,
    clientId: readText(sale.clientId),
    total,
    ...discountField,
    itemCount: readCount(sale.itemCount),
    items: lines.map(({ name, qty, price }) => ({ name, qty, subtotal: qty * price })),
  });
}
