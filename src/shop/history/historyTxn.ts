import { tr } from "../../base/i18n/lookup";
import type { ReceiptCharges } from "../receipt/charges";
import type { MethodAmount } from "../sales/backendMethod";
import type { BackendRefund } from "../sales/backendStatus";
import { isIssuedByTill } from "../sales/ids";
import { methodLabel } from "../sales/methodLabel";

/** A sale as the history lists it. It is stored on this device, or comes from the backend. */
export type HistoryTxn = {
  /** The sales number. For an order of the backend: "srv-" and the order's id. */
  id: string;
  /** The sales number, which is shown and searched. */
  no: string;
  date: string;
  time: string;
  /** The time of the sale in milliseconds since 1970; missing if it isn't known. */
  soldAt?: number;
  /** For an order of the backend: the customer's name, or "Server". */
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
  /** For an order of the backend: how much of it was refunded. */
  refund?: BackendRefund;
  /** Whether this device has stored a refund of the sale. */
  hasRefund?: boolean;
  /**
   * For another till's sale that was never changed here: its total is what the backend has sent.
   */
  isPulled?: boolean;
  /** The backend's id of the order; missing if this device doesn't have it. */
  serverId?: number;
  /**
   * The backend's id of the order, as in `serverId`. It is only set if several orders have this
   * sales number.
   */
  orderId?: number;
  /**
   * The amount that guests still have to pay. Missing if nothing is due, or if the sale isn't
   * stored on this device.
   */
  owed?: number;
  /**
   * The amount for each payment method. Refunds are subtracted, unless the sale is void. Missing if
   * there was only one payment, or if the payments aren't stored on this device.
   */
  paidWith?: readonly MethodAmount[];
  /** True if the payments are of several kinds. Then their method can't be corrected. */
  isMixed?: true;
  /** The charges of a sale that is stored on this device. */
  charges?: ReceiptCharges;
  /** True if the sale isn't stored on this device. */
  isForeign?: boolean;
};

export type HistoryLine = {
  name: string;
  qty: number;
  price: number;
  note?: string;
  /** The discount on this dish alone. */
  discount?: number;
  /** The price of the whole line, with extras and discount. If missing, it is `qty * price`. */
  amount?: number;
};

/** The status of a sale in the history: paid, not paid or cancelled, void. */
export const HISTORY_STATUSES = ["Selesai", "Batal", "Void"] as const;
export type HistoryStatus = (typeof HISTORY_STATUSES)[number];

/** Lists all methods by which the sale was paid. */
export const methodsOf = ({ paidWith = [], payment }: HistoryTxn): readonly string[] =>
  paidWith.length > 0 ? paidWith.map(({ method }) => method) : [payment];

/**
 * The name of a payment method in the history. It is Indonesian in all languages, like the methods
 * that can be chosen there to correct a payment.
 */
export const methodName = (method: string) => methodLabel(method, (key) => tr(key, "id"));

export const paymentLabel = (sale: HistoryTxn) => methodsOf(sale).map(methodName).join(" + ");

/**
 * The time of a sale that is stored on this device. Other sales may get its number later, but they
 * have another time. Undefined for an order of the backend, and if a till has issued the number: no
 * other sale gets that number, and the backend may change the time.
 */
export const storedTimeOf = ({ isForeign, no, soldAt }: HistoryTxn) =>
  isForeign || isIssuedByTill(no) ? undefined : soldAt;

/** The number of the sale's bill: "BILL-0001" for "TRX-0001". */
export const billNoOf = ({ no }: Pick<HistoryTxn, "no">) => no.replace(/^TRX/, "BILL");

/** Labels for the stored sales modes. The first entry whose name is a part of the mode counts. */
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
  const match = MODE_LABELS.find(([part]) => mode.includes(part));
  if (match) return match[1];
  return mode
    .split("_")
    .map((word) => word.slice(0, 1) + word.slice(1).toLowerCase())
    .join(" ");
}
