import { readCount, readOptionalNumber, readText } from "../../base/reading";
import { withoutEmptyFields } from "../../base/withoutEmptyFields";
import {
  NO_ORDER,
  type Order,
  type OrderFields,
  toOrderFields,
  withNewFields,
} from "../orders/order";
import type { PayParams } from "../orders/params";
import { type CartLine, lineSubtotal, unitPrice } from "../sales/cartLine";
import {
  type ChargeFields,
  type Charges,
  type Delivery,
  readCharges,
  readDelivery,
  sumOfCharges,
  type TypedFees,
} from "../sales/guestsAndCharges";
import { type AppliedVoucher, isOngkirVoucher } from "../vouchers/appliedVoucher";

/** The bill with which a payment screen was opened. Unknown values are empty texts, 0 or null. */
export type PayBill = Omit<Order, keyof TypedFees> & {
  charges: Charges;
  delivery: Delivery;
  /** The amount to collect now; 0 if nothing is due, or if no amount was passed on. */
  total: number;
  items: readonly CartLine[];
  /** The member's points before this payment. */
  memberPoin: number | null;
  clientId: string;
  /**
   * All discounts on the dishes. They are subtracted from `total` already, and so is a delivery
   * voucher. The charges are included in `total`.
   */
  discount: number;
  /**
   * The voucher as it is stored with the order. null if there is none, or if only its code or
   * amount was passed on. Its `amount` may be a percentage. In `voucher`, the `amount` is the sum
   * of all discounts on the dishes, if there are any.
   */
  orderVoucher: AppliedVoucher | null;
  tip: number;
  method: string;
  /**
   * Whether this payment is booked as a share of a sale. Also true if the sale is stored already
   * and this payment covers all that is still due.
   */
  isShare: boolean;
  /** The total of the whole sale, if this payment is a share. */
  orderTotal: number;
  orderCharges: Charges | null;
};

export function readPayBill(params: PayParams): PayBill {
  const readTrimmed = (value: unknown) => readText(value).trim();
  const { total, memberPoin, orderCharges } = params;
  const discount = readCount(params.discount);
  const points = readOptionalNumber(memberPoin);
  const { ongkir, ...order } = withNewFields(NO_ORDER, { ...params, voucher: null });
  return {
    ...order,
    total: typeof total === "number" ? readCount(total) : 0,
    items: params.items ?? [],
    memberPoin: points === null ? null : readCount(points),
    clientId: readTrimmed(params.clientId),
    discount,
    voucher: readOrderVoucher(params, discount),
    orderVoucher: typeof params.voucher === "object" ? params.voucher : null,
    delivery: readDelivery(params),
    charges: readCharges(params),
    tip: readCount(params.tip),
    method: readTrimmed(params.method).toLowerCase(),
    isShare: params.splitGroup === true,
    orderTotal: readCount(params.orderTotal),
    orderCharges: orderCharges ? readCharges(orderCharges) : null,
  };
}

/**
 * The parameters that each screen passes on to the next one: the order, its charges and its
 * delivery.
 */
export function toBillFields(
  bill: Pick<PayBill, (keyof Order & keyof PayBill) | "charges" | "delivery">,
): OrderFields & ChargeFields {
  const amounts = { ...bill.charges, ...bill.delivery };
  return { ...toOrderFields({ ...bill, ...amounts }), ...withoutEmptyFields(amounts) };
}

/** The parameters for opening another payment screen with this bill. */
export function toPayParams(bill: PayBill): PayParams {
  const { total, items, discount, memberPoin, isShare, orderCharges } = bill;
  const { clientId, orderTotal, tip, voucher, orderVoucher } = bill;
  return {
    ...toBillFields({ ...bill, voucher: orderVoucher }),
    total,
    items,
    discount,
    ...withoutEmptyFields({ clientId, orderTotal, tip, voucherCode: voucher?.code }),
    ...(memberPoin !== null && { memberPoin }),
    ...(isShare && { splitGroup: true }),
    ...(orderCharges && { orderCharges }),
  };
}

/**
 * The voucher on the order. As its amount it gets the bill's whole discount, including that of
 * single lines, because payment screens get only that sum. Without a discount, it is the voucher's
 * own amount. The code is empty if the bill has a discount but no voucher.
 */
function readOrderVoucher(
  { voucher, voucherCode }: PayParams,
  discount: number,
): AppliedVoucher | null {
  const voucherObject = typeof voucher === "object" && voucher ? voucher : null;
  const code = [voucherCode, voucherObject?.code, typeof voucher === "string" ? voucher : ""]
    .map((each) => readText(each).trim().toUpperCase())
    .find((each) => each !== "");
  const worth = typeof voucher === "number" ? voucher : voucherObject?.amount;
  const amount = discount || readCount(worth);
  if (!code && amount === 0) return null;
  const rate = readOptionalNumber(voucherObject?.rate) ?? 0;
  const kind = readText(voucherObject?.kind).trim();
  const maxAmount = readCount(voucherObject?.maxAmount);
  const minSpend = readCount(voucherObject?.minSpend);
  return {
    code: code ?? "",
    amount,
    ...(kind && { kind }),
    ...(rate > 0 && { rate: Math.min(100, rate) }),
    ...(maxAmount > 0 && { maxAmount }),
    ...(minSpend > 0 && { minSpend }),
  };
}

/**
 * Whether the bill can be closed without a payment, for example because a voucher covers it all.
 * Call it only if nothing is due. False for a bill without dishes and for a share.
 */
export function canCloseWithoutPayment(bill: PayBill, voucher: AppliedVoucher | null): boolean {
  const { items, isShare, orderTotal } = bill;
  const isPart = isShare && orderTotal > 0;
  return items.length > 0 && !isPart && (Boolean(voucher?.code) || isFree(bill));
}

/**
 * Whether dishes, discounts and charges come to 0. `total` isn't enough: it is also 0 if the
 * calling screen passed no valid number.
 */
function isFree({ items, discount, charges, delivery }: PayBill): boolean {
  const dishes = items.reduce((sum, line) => sum + unitPrice(line) * line.qty, 0);
  const ongkir = Math.max(0, delivery.ongkir - delivery.ongkirCut);
  return dishes - discount + ongkir + sumOfCharges(charges) === 0;
}

/** What the order's own voucher has taken off the delivery fee. */
export function orderOngkirCut({ voucher, delivery }: PayBill): number {
  return voucher && isOngkirVoucher(voucher) ? delivery.ongkirCut : 0;
}

/**
 * The price of the dishes, from which tips are calculated. If the bill has no list of dishes, it is
 * calculated from the total. `ongkirCut`: what vouchers take off the delivery fee.
 */
export function subtotalForTip(bill: PayBill, ongkirCut: number): number {
  const { items, total, charges } = bill;
  const lines = items.reduce((sum, line) => sum + lineSubtotal(line), 0);
  const delivery = Math.max(0, bill.delivery.ongkir - ongkirCut);
  const rest = total - sumOfCharges(charges) - delivery;
  return Math.max(0, items.length > 0 ? lines : rest);
}
