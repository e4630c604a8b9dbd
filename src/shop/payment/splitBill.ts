/**
 * A bill that its guests pay in parts, one after the other. The bill's preview divides what it comes to; on the
 * screen for it, one order becomes two to four bills, each with its own way to pay. All of them are payments of one
 * sale, so together they come to its total.
 */

import { readTypedAmount } from "../../base/money/typedAmount";
import { roundHalfUp } from "../../base/rounding";
import { whatCounts } from "../../base/whatCounts";
import { billTotals } from "../orders/billTotals";
import { activeLines } from "../orders/lines";
import type { PayParams, SplitBillParams } from "../orders/params";
import type { TillSettings } from "../orders/tillSettings";
import { type Charges, eachCharge, readCharges, sumOfCharges } from "../sales/billRecords";
import type { CartLine } from "../sales/cartLine";
import type { GroupPaid } from "../sales/groupPaid";
import { chargesOf } from "../sales/totals";
import type { WALLETS } from "../sales/wallets";
import type { AppliedVoucher } from "../vouchers/appliedVoucher";
import { discountBelow, sumOf } from "./billPreview";
import type { PayBill } from "./payBill";
import type { PayTab } from "./tenderChoices";

export const SPLIT_MODES = ["rata", "perItem", "nominal"] as const;

export const SPLIT_METHODS = ["Tunai", "QRIS", "EDC", "Transfer"] as const;
export type SplitMethod = (typeof SPLIT_METHODS)[number];

export type Split = {
  /** Evenly, by item, or by typed amounts; null while the bill is paid whole. */
  mode: (typeof SPLIT_MODES)[number] | null;
  count: number;
  /** Which part pays a line, by the id of the line. */
  partOf: Readonly<Record<string, number>>;
  /** The amounts as typed. */
  typed: readonly string[];
  /** Marked by hand, on the preview. */
  paid: readonly boolean[];
  /** On the screen for it, each part has its own. */
  methods: readonly SplitMethod[];
  /** How many payments were made before it was split so. Together they are the first part. */
  earlier: number;
  /** What parts came to that are paid, by part: whatever the others change among them, it stays so. */
  kept: readonly (number | undefined)[];
};

export const PART_COUNTS = [2, 3, 4] as const;

/** Another count begins anew, but for the mode. */
export function splitInto(count: number, lines: readonly CartLine[], mode: Split["mode"]): Split {
  return {
    mode,
    count,
    partOf: Object.fromEntries(lines.map(({ id }, index) => [id, index % count])),
    typed: Array(count).fill(""),
    paid: Array(count).fill(false),
    methods: SPLIT_METHODS.slice(0, count),
    earlier: 0,
    kept: [],
  };
}

/** A tap hands the line to the next guest. Those who have paid neither get any nor give theirs away. */
export function moveOn<S extends Pick<Split, "count" | "partOf">>(
  split: S,
  id: string,
  isPaid: readonly boolean[] = [],
): S {
  const former = split.partOf[id] ?? 0;
  if (isPaid[former]) return split;
  let part = (former + 1) % split.count;
  while (isPaid[part]) part = (part + 1) % split.count;
  return { ...split, partOf: { ...split.partOf, [id]: part } };
}

/**
 * Together as much as the order, or as typed while that comes to something else. `odd`: who pays the steps of the
 * rounding that can't be shared evenly.
 */
export function partAmounts(order: SplitOrder, split: Split, odd: "first" | "last"): number[] {
  const { mode, count, kept } = split;
  const { total, step } = order;
  if (mode === "perItem") return shareByItem(order, split).map(({ amount }) => amount);
  if (mode === "nominal") {
    const typed = split.typed.map(readTypedAmount);
    const isExact = typed.reduce((sum, amount) => sum + amount, 0) === total;
    return isExact
      ? roundShares(typed, order, kept)
      : typed.map((each, part) => kept[part] ?? each);
  }
  if (odd === "last") return roundShares(Array(count).fill(total / count), order);
  const each = Math.floor(total / count / step) * step;
  const steps = Math.floor((total - each * count) / step);
  const parts = Array.from({ length: count }, (_, part) => (part < steps ? each + step : each));
  const rest = total - parts.reduce((sum, part) => sum + part, 0);
  return parts.map((amount, part) => (part === count - 1 ? amount + rest : amount));
}

/** As the bill itself is, so that each can be paid in cash. The last one that still pays anything pays the rest. */
function roundShares(
  amounts: readonly number[],
  { total, step }: Pick<SplitOrder, "total" | "step">,
  kept: Split["kept"] = [],
): number[] {
  const last = amounts.findLastIndex((amount, index) => amount > 0 && kept[index] === undefined);
  let left = kept.reduce<number>((rest, amount = 0) => rest - amount, total);
  return amounts.map((amount, index) => {
    const before = kept[index];
    if (before !== undefined) return before;
    const rounded = Math.max(0, roundHalfUp(amount / step) * step);
    const share = index === last ? left : Math.min(left, rounded);
    left -= share;
    return share;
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
  /** To which the branch rounds what guests pay. */
  step: number;
};

/** The rounding is whatever the order comes to beside all that is listed. */
function listOrder(
  lines: readonly CartLine[],
  total: number,
  charges: Charges,
  { voucher, ongkir, step }: Pick<SplitOrder, "voucher" | "ongkir" | "step">,
): SplitOrder {
  const gross = sumOf(lines);
  const listed = gross - voucher + ongkir + sumOfCharges({ ...charges, rounding: 0 });
  return { ...charges, lines, gross, voucher, ongkir, total, step, rounding: total - listed };
}

/** A bill that is charged already. */
export function chargedOrder(bill: PayBill, step: number): SplitOrder {
  const { items, total, charges, delivery } = bill;
  const ongkir = Math.max(0, delivery.ongkir - delivery.ongkirCut);
  return listOrder(items, total, charges, { voucher: discountBelow(bill), ongkir, step });
}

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
  const { voucherAmt, ongkirNet } = totals;
  const off = { voucher: voucherAmt, ongkir: ongkirNet, step: settings.roundStep };
  return listOrder(lines, storedTotal || totals.total, chargesOf(totals), off);
}

/** What one bill comes to by its dishes. */
export type BillShare = Charges & Record<"subtotal" | "voucher" | "ongkir" | "amount", number>;

type ByItem = Pick<Split, "count" | "partOf" | "kept">;

export function linesOf(order: SplitOrder, { partOf }: ByItem, bill: number): CartLine[] {
  return order.lines.filter(({ id }) => (partOf[id] ?? 0) === bill);
}

/**
 * The order's rounding goes with the delivery fee, and with the voucher where it takes more off than that adds. Each
 * bill has its own on top.
 */
export function shareByItem(order: SplitOrder, split: ByItem): BillShare[] {
  const subtotals = Array.from({ length: split.count }, (_, bill) =>
    sumOf(linesOf(order, split, bill)),
  );
  const added = order.ongkir + order.rounding;
  const shares = subtotals.map((subtotal, bill) => {
    const share = (amount: number) => shareOut(amount, subtotals)[bill] ?? 0;
    const [voucher, ongkir] = [share(order.voucher), share(order.ongkir)];
    const change = share(Math.max(0, added)) - share(order.voucher + Math.max(0, -added));
    const rounding = change - ongkir + voucher;
    const charges = { ...eachCharge((name) => share(order[name])), rounding };
    const amount = subtotal - voucher + ongkir + sumOfCharges(charges);
    return { ...charges, subtotal, voucher, ongkir, amount };
  });
  const amounts = roundShares(
    shares.map(({ amount }) => amount),
    order,
    split.kept,
  );
  return shares.map((share, bill) => {
    const amount = amounts[bill] ?? 0;
    return { ...share, rounding: share.rounding + amount - share.amount, amount };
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

/**
 * How guests go on with a bill that was begun. Where their payments are bills of this split, the others are still to be
 * paid. Else the first bill is what was paid, and the others share the rest: all dishes lie on the last one, since nobody
 * knows which were paid.
 */
export function goOn(order: SplitOrder, split: Split, { visits }: Visits): Split {
  const anew = { ...split, earlier: 0, kept: [] };
  const { isPaid } = findBills(order, anew, { visits, fullyPaid: false });
  if (isPaid.filter(Boolean).length === visits.length) return anew;
  const last = split.count - 1;
  const partOf = Object.fromEntries(order.lines.map(({ id }) => [id, last]));
  return { ...anew, ...(split.mode === "perItem" && { partOf }), earlier: visits.length };
}

type Visits = Pick<GroupPaid, "visits">;

/** What each bill comes to, and whether it is paid. */
export function findBills(
  order: SplitOrder,
  split: Split,
  { visits, fullyPaid }: Visits & Pick<GroupPaid, "fullyPaid">,
): { amounts: number[]; isPaid: boolean[] } {
  const { earlier, mode, count, typed } = split;
  if (earlier === 0) {
    const amounts = partAmounts(order, split, "last");
    return { amounts, isPaid: findPaidBills(amounts, { visits, fullyPaid }, split.kept) };
  }
  const kept = split.kept.slice(1);
  const paid = visits.slice(0, earlier).reduce((sum, visit) => sum + visit, 0);
  const rest = { ...order, total: Math.max(0, order.total - paid) };
  const others =
    mode === "perItem"
      ? roundShares(
          shareByItem(order, split)
            .slice(1)
            .map(({ amount }) => amount),
          rest,
          kept,
        )
      : partAmounts(rest, { ...split, count: count - 1, typed: typed.slice(1), kept }, "last");
  const since = { visits: visits.slice(earlier), fullyPaid };
  return { amounts: [paid, ...others], isPaid: [true, ...findPaidBills(others, since, kept)] };
}

/** A visit of just its amount has paid a bill; each visit pays one, and first those that were known as paid. */
export function findPaidBills(
  amounts: readonly number[],
  { visits, fullyPaid }: Pick<GroupPaid, "visits" | "fullyPaid">,
  kept: Split["kept"] = [],
): boolean[] {
  const left = [...visits];
  const take = (amount: number) => {
    const visit = amount > 0 ? left.indexOf(amount) : -1;
    if (visit >= 0) left.splice(visit, 1);
    return visit >= 0;
  };
  const isKept = amounts.map((amount, bill) => kept[bill] !== undefined && take(amount));
  return amounts.map((amount, bill) => fullyPaid || isKept[bill] || take(amount));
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
