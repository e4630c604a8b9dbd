import { tr } from "../../base/i18n/lookup";
import type { ReceiptCharges } from "../receipt/charges";
import type { PaidWith } from "../sales/backendMethod";
import { methodLabel } from "../sales/methodLabel";

/** A sale as the history lists it, whether the device or the merchant's backend has it. */
export type HistoryTxn = {
  /** The sales number, or "srv-" and the backend's id of the order. */
  id: string;
  /** The number that is shown and searched. */
  no: string;
  date: string;
  time: string;
  /** The same as an instant, in ms; absent when nobody knows it. */
  soldAt?: number;
  cashier: string;
  table?: string;
  /** The guest's name, or a remark. */
  customer?: string;
  mode: string;
  items: HistoryLine[];
  subtotal: number;
  discount: number;
  tax: number;
  total: number;
  payment: string;
  status: HistoryStatus;
  /** The backend's id of the order; absent while there is none. */
  serverId?: number;
  /** The same, where he has several orders of its number: only this says which is meant. */
  orderId?: number;
  /** What the guests still have to pay of a stored sale; absent when that is nothing. */
  owed?: number;
  /** What each method has paid of it; only there when it was paid with several tenders. */
  paidWith?: readonly PaidWith[];
  /** It was paid in ways that no correction can change together. */
  isMixed?: true;
  /** Of a stored sale, all but the discount. */
  charges?: ReceiptCharges;
  /** Only the backend knows it. */
  isForeign?: boolean;
};

export type HistoryLine = {
  name: string;
  qty: number;
  price: number;
  note?: string;
  /** Of this dish alone. */
  discount?: number;
  /** With its extras and less its discount; absent where it is the price of all pieces. */
  amount?: number;
};

export const HISTORY_STATUSES = ["Selesai", "Batal", "Void"] as const;
export type HistoryStatus = (typeof HISTORY_STATUSES)[number];

/** All ways in which it was paid. */
export const methodsOf = ({ paidWith = [], payment }: HistoryTxn): readonly string[] =>
  paidWith.length > 0 ? paidWith.map(({ method }) => method) : [payment];

/** The history calls them as they are changed there, whatever the screen speaks. */
export const methodName = (method: string) => methodLabel(method, (key) => tr(key, "id"));

export const paymentLabel = (sale: HistoryTxn) => methodsOf(sale).map(methodName).join(" + ");

/** Bills are called by the same number with another beginning. */
export const billNoOf = ({ no }: Pick<HistoryTxn, "no">) => no.replace(/^TRX/, "BILL");

/** In the order in which they are looked for: "IN_STORE_SERVICE" is no "SERVICE". */
const MODE_LABELS = [
  ["DINE", "Dine In"],
  ["TAKE", "Take Away"],
  ["DELIVER", "Delivery"],
  ["IN_STORE_PICKUP", "In-Store Pickup"],
  ["IN_STORE_ORDER", "In-Store Order"],
  ["HOME_SERVICE", "Home Service"],
  ["IN_STORE_SERVICE", "In-Store Service"],
] as const;

export function modeLabel(stored?: string | null): string {
  const mode = (stored ?? "").toUpperCase();
  if (mode === "") return "Dine In";
  const known = MODE_LABELS.find(([part]) => mode.includes(part));
  if (known) return known[1];
  return mode
    .split("_")
    .map((word) => word.slice(0, 1) + word.slice(1).toLowerCase())
    .join(" ");
}
