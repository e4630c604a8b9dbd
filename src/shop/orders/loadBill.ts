import type { CashierParams } from "./params";
import type { SavedBillEntry } from "./savedBills";

const CASHIER_MODES: Readonly<Record<string, string>> = {
  "Take Away": "TAKE AWAY",
  GOFOOD: "GOFOOD",
  GRABFOOD: "GRABFOOD",
  SHOPEEFOOD: "SHOPEEFOOD",
};

/** Opens a saved bill in the cashier. It stays saved until it is paid. */
export function toLoadedBill(entry: SavedBillEntry): CashierParams {
  const { id, badge, title, detail, total, items, mode, ...context } = entry;
  return { loadItems: items, mode: CASHIER_MODES[mode] ?? "DINE IN", ...context };
}
