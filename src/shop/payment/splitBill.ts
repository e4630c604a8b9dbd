import { readTypedAmount } from "../../base/money/typedAmount";
import { roundHalfUp } from "../../base/rounding";
import { whatCounts } from "../../base/whatCounts";
import { billTotals } from "../orders/billTotals";
import { activeLines } from "../orders/lines";
import type { PayParams, SplitBillParams } from "../orders/params";
import type { TillSettings } from "../orders/tillSettings";
import { type Charges, readCharges } from "../sales/billRecords";
import { type CartLine, itemTotal } from "../sales/cartLine";
import type { GroupPaid } from "../sales/groupPaid";
import type { AppliedVoucher } from "../vouchers/appliedVoucher";
import { discountBelow } from "./billPreview";
import type { PayBill } from "./payBill";
import type { PayTab, WALLETS } from "./tenderChoices";

/**
 * A bill that its guests pay in parts, one after the other. The bill's preview divides what it comes to; on the
 * screen for it, one order becomes two to four bills, each with its own way to pay. All of them are payments of one
 * sale, so together they come to its total.
 */

export type Split = {
  /** Evenly, by item, or by typed amounts. */
  mode: "none" | "rata" | "item" | "nominal";
  count: number;
  /** Marked by hand. */
  paid: readonly boolean[];
  /** Which part pays a line, by the id of the line. */
  partOf: Readonly<Record<string, number>>;
  /** The amounts as typed. */
  typed: readonly string[];
};

export const PART_COUNTS = [2, 3, 4] as const;

/** Another count begins anew, but for the mode. */
export function splitInto(
  count: number,
  lines: readonly CartLine[],
  mode: Split["mode"] = "none",
): Split {
  return {
    mode,
    count,
    paid: Array(count).fill(false),
    typed: Array(count).fill(""),
    partOf: Object.fromEntries(lines.map(({ id }, index) => [id, index % count])),
  };
}

/** A tap hands the line to the next guest. */
export function moveOn<S extends Pick<Split, "count" | "partOf">>(split: S, id: string): S {
  const part = ((split.partOf[id] ?? 0) + 1) % split.count;
  return { ...split, partOf: { ...split.partOf, [id]: part } };
}

/** What each part comes to: together as much as the bill, unless the amounts are typed. */
export function partAmounts(split: Split, bill: PayBill): number[] {
  const { mode, count, typed } = split;
  if (mode === "nominal") return typed.map(readTypedAmount);
  if (mode !== "item") return evenParts(bill.total, count, "one each to the first");
  return shareByItem(toSplitOrder(bill), split).map(({ amount }) => amount);
}

/** A bill that is charged already, as there is to share of it. */
function toSplitOrder(bill: PayBill): SplitOrder {
  const { items: lines, total, charges, delivery } = bill;
  const gross = lines.reduce((sum, line) => sum + itemTotal(line), 0);
  const voucher = discountBelow(bill);
  const ongkir = Math.max(0, delivery.ongkir - delivery.ongkirCut);
  const { service, feeQEL, packaging } = charges;
  const rounding = total - (gross - voucher + service + ongkir + feeQEL + packaging);
  return { ...charges, lines, gross, voucher, ongkir, total, rounding };
}

/** `odd`: what becomes of the units that can't be shared. */
function evenParts(total: number, count: number, odd: "one each to the first" | "all to the last") {
  const each = Math.floor(total / count);
  const left = total - each * count;
  return Array.from({ length: count }, (_, part) => {
    if (odd === "all to the last") return part === count - 1 ? each + left : each;
    return part < left ? each + 1 : each;
  });
}

/** What a part carries of the bill's charges. Each share is rounded for itself. */
export function splitShareCtx(charges: Partial<Charges>, part: number, total: number) {
  if (total <= 0 || part <= 0) return {};
  const shares = Object.entries(charges).map(([name, amount]) => [
    name,
    roundHalfUp((amount * part) / total),
  ]);
  return whatCounts<Partial<Charges>>(Object.fromEntries(shares));
}

/** Nobody pays more than is still owed, whatever the parts were before. */
export function amountDue(
  part: number,
  total: number,
  { paidTotal }: Pick<GroupPaid, "paidTotal">,
) {
  return total > 0 ? Math.min(part, total - paidTotal) : part;
}

export const SPLIT_MODES = ["rata", "perItem", "nominal"] as const;

export const SPLIT_METHODS = ["Tunai", "QRIS", "EDC", "Transfer"] as const;
export type SplitMethod = (typeof SPLIT_METHODS)[number];

/** Those that the payment will offer: its tabs, and the wallets that the merchant takes. */
export function offeredMethods(
  tabs: readonly PayTab[],
  wallets: readonly Pick<(typeof WALLETS)[number], "id">[],
): SplitMethod[] {
  const has = (id: PayTab["id"]) => tabs.some((tab) => tab.id === id);
  const isOffered = {
    Tunai: has("tunai"),
    QRIS: has("online") && wallets.some(({ id }) => id === "qris"),
    EDC: has("nontunai"),
    Transfer: true,
  } as const satisfies Record<SplitMethod, boolean>;
  return SPLIT_METHODS.filter((method) => isOffered[method]);
}

export type BillSplit = Pick<Split, "count" | "partOf" | "typed"> & {
  /** Evenly, by item, or by typed amounts. */
  mode: (typeof SPLIT_MODES)[number];
  methods: readonly SplitMethod[];
};

/** Another count begins anew, but for the mode. */
export function splitBetween(
  count: number,
  lines: readonly CartLine[],
  mode: BillSplit["mode"] = "perItem",
): BillSplit {
  const { partOf, typed } = splitInto(count, lines);
  return { mode, count, partOf, typed, methods: SPLIT_METHODS.slice(0, count) };
}

/** A line that is handed over without an id gets one, to be told from the others. */
export function splitLines(items: readonly CartLine[]): CartLine[] {
  return activeLines(items.map((line, index) => ({ ...line, id: line.id || `item-${index}` })));
}

/** What there is to share. */
export type SplitOrder = Charges & {
  lines: readonly CartLine[];
  /** The lines, after their discounts. */
  gross: number;
  /** What the voucher takes off them. */
  voucher: number;
  /** What the guests pay for the delivery. */
  ongkir: number;
  total: number;
};

type OrderContext = Pick<SplitBillParams, "mode" | "ongkir" | "packaging"> & {
  voucher?: AppliedVoucher | null;
};

/** `storedTotal`: of the sale, once the first share is paid; 0 before. */
export function splitOrder(
  lines: readonly CartLine[],
  { mode = "", voucher = null, ongkir = 0, packaging: fee }: OrderContext,
  settings: TillSettings,
  storedTotal: number,
): SplitOrder {
  const totals = billTotals({ lines, mode, voucher, ongkir }, settings, fee);
  const { voucherAmt, service, ongkirNet, feeQEL, packaging } = totals;
  const gross = lines.reduce((sum, line) => sum + itemTotal(line), 0);
  const total = storedTotal || totals.total;
  const listed = gross - voucherAmt + service + ongkirNet + feeQEL + packaging;
  return {
    lines,
    gross,
    total,
    service,
    feeQEL,
    packaging,
    tax: totals.taxIncl,
    voucher: voucherAmt,
    ongkir: ongkirNet,
    rounding: total - listed,
  };
}

/** What one bill comes to by its dishes. */
export type BillShare = Record<
  "subtotal" | "voucher" | "service" | "ongkir" | "feeQEL" | "packaging" | "rounding" | "amount",
  number
>;

type ByItem = Pick<BillSplit, "count" | "partOf">;

export function linesOf(order: SplitOrder, { partOf }: ByItem, bill: number): CartLine[] {
  return order.lines.filter(({ id }) => (partOf[id] ?? 0) === bill);
}

/** The rounding goes with the delivery fee, and with the voucher where it takes more off than that adds. */
export function shareByItem(order: SplitOrder, split: ByItem): BillShare[] {
  const subtotals = Array.from({ length: split.count }, (_, bill) =>
    linesOf(order, split, bill).reduce((sum, line) => sum + itemTotal(line), 0),
  );
  const added = order.ongkir + order.rounding;
  return subtotals.map((subtotal, bill) => {
    const share = (amount: number) => shareOut(amount, subtotals)[bill] ?? 0;
    const [voucher, ongkir] = [share(order.voucher), share(order.ongkir)];
    const [service, feeQEL] = [share(order.service), share(order.feeQEL)];
    const packaging = share(order.packaging);
    const change = share(Math.max(0, added)) - share(order.voucher + Math.max(0, -added));
    return {
      subtotal,
      voucher,
      service,
      ongkir,
      feeQEL,
      packaging,
      rounding: change - ongkir + voucher,
      amount: Math.max(0, subtotal + service + feeQEL + packaging + change),
    };
  });
}

/** The last bill with dishes takes what rounding leaves: nobody would pay it on an empty one. */
function shareOut(amount: number, subtotals: readonly number[]): number[] {
  const whole = subtotals.reduce((sum, subtotal) => sum + subtotal, 0);
  const last = whole > 0 ? subtotals.findLastIndex((each) => each > 0) : subtotals.length - 1;
  const shares = subtotals.map((subtotal, bill) => {
    if (bill === last) return 0;
    return roundHalfUp(whole > 0 ? (amount * subtotal) / whole : amount / subtotals.length);
  });
  const rest = amount - shares.reduce((sum, share) => sum + share, 0);
  return shares.map((share, bill) => (bill === last ? rest : share));
}

export function billAmounts(order: SplitOrder, split: BillSplit): number[] {
  const { mode, count, typed } = split;
  if (mode === "perItem") return shareByItem(order, split).map(({ amount }) => amount);
  if (mode === "nominal") return typed.map(readTypedAmount);
  return evenParts(order.total, count, "all to the last");
}

/** A visit of just its amount has paid a bill; each visit pays one. */
export function findPaidBills(
  amounts: readonly number[],
  { visits, fullyPaid }: Pick<GroupPaid, "visits" | "fullyPaid">,
): boolean[] {
  const left = [...visits];
  return amounts.map((amount) => {
    const visit = amount > 0 ? left.indexOf(amount) : -1;
    if (visit >= 0) left.splice(visit, 1);
    return fullyPaid || visit >= 0;
  });
}

/** One bill for the payment, which writes the whole sale with the first of them. */
export function toBillPayment(
  { packaging: fee, ...params }: SplitBillParams,
  order: SplitOrder,
  bill: { total: number; method: SplitMethod; salesNum: string },
): PayParams {
  const orderCharges = readCharges(order);
  // The rounding is that of the whole sale.
  const { rounding, ...charges } = orderCharges;
  return {
    ...whatCounts(params),
    ...bill,
    items: order.lines,
    splitGroup: true,
    orderTotal: order.total,
    ...whatCounts(charges),
    orderCharges: whatCounts(orderCharges),
  };
}
