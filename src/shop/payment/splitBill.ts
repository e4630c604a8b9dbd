/**
 * Splits a bill into parts that guests pay one after the other, on the bill's preview or on the
 * split screen. Only the split screen has a payment method for each part. All parts are payments of
 * one sale.
 */

import { readTypedAmount } from "../../base/money/typedAmount";
import { roundHalfUp } from "../../base/rounding";
import { withoutEmptyFields } from "../../base/withoutEmptyFields";
import { billTotals } from "../orders/billTotals";
import { activeLines } from "../orders/lines";
import { readPricedOrder } from "../orders/order";
import type { PayParams, SplitBillParams } from "../orders/params";
import type { TillSettings } from "../orders/tillSettings";
import type { CartLine } from "../sales/cartLine";
import type { GroupPaid } from "../sales/groupPaid";
import { type Charges, mapCharges, readCharges, sumOfCharges } from "../sales/guestsAndCharges";
import { chargesOf } from "../sales/totals";
import type { WALLETS } from "../sales/wallets";
import { discountOnWholeBill, sumOfLines } from "./billPreview";
import type { PayBill } from "./payBill";
import type { PayTab } from "./tenderChoices";

export const SPLIT_MODES = ["rata", "perItem", "nominal"] as const;

export const SPLIT_METHODS = ["Tunai", "QRIS", "EDC", "Transfer"] as const;
export type SplitMethod = (typeof SPLIT_METHODS)[number];

export type Split = {
  /** How the bill is split: evenly, by item, or by typed amounts. Null if it isn't split. */
  mode: (typeof SPLIT_MODES)[number] | null;
  count: number;
  /**
   * The part that pays a line, counted from 0, by the line's id. Lines with the same id belong to
   * the same part.
   */
  partOf: Readonly<Record<string, number>>;
  /** The amounts as they were typed. */
  typed: readonly string[];
  /** The parts that staff have marked as paid on the preview. */
  paid: readonly boolean[];
  /** The payment method of each part, on the split screen. */
  methods: readonly SplitMethod[];
  /**
   * How many payments guests had made when this split began, if one of them doesn't match a part.
   * All these payments together are then the first part. 0 if each payment matches a part.
   */
  earlier: number;
  /**
   * The amounts of parts that are already paid, by part. They stay the same when the other parts
   * change.
   */
  kept: readonly (number | undefined)[];
};

export const PART_COUNTS = [2, 3, 4] as const;

/**
 * Starts a new split with `count` parts. Also called when the number of parts changes: the mode is
 * kept, and everything else starts anew.
 */
export function startSplit(count: number, lines: readonly CartLine[], mode: Split["mode"]): Split {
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

/**
 * Gives the lines with this id to the next part, when the cashier taps one of them. `isPaid`: the
 * parts that are paid. They neither get lines nor lose any.
 */
export function moveLineToNextPart<S extends Pick<Split, "count" | "partOf">>(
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
 * The amounts of the parts. They add up to the order's total, unless the cashier has typed amounts
 * with another sum. `odd`: whether the first parts or the last one pay the remainder of an even
 * split.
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

/**
 * Rounds each unpaid amount to the bill's rounding step, so that it can be paid in cash. The last
 * one takes the difference.
 */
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

/**
 * A part's share of each charge. `part`: the amount of the part. `total`: the total of the whole
 * bill. Each share is rounded separately.
 */
export function splitShareCtx(charges: Partial<Charges>, part: number, total: number) {
  if (total <= 0 || part <= 0) return {};
  const shares = Object.entries(charges).map(([name, amount]) => [
    name,
    roundHalfUp((amount * part) / total),
  ]);
  return withoutEmptyFields<Partial<Charges>>(Object.fromEntries(shares));
}

/**
 * What a guest pays for a part: not more than is still due of the whole sale. `total`: the total of
 * the sale; 0 if it isn't known, and then the part isn't limited.
 */
export function amountDueOfPart(
  part: number,
  total: number,
  { paidTotal }: Pick<GroupPaid, "paidTotal">,
) {
  return total > 0 ? Math.min(part, total - paidTotal) : part;
}

/**
 * The payment methods that a part can have: those that the pay screen will offer. `tabs`: the shown
 * tabs of that screen. `wallets`: the wallets that the merchant accepts.
 */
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

/** The lines that can be split: all except voided ones. A line without an id gets one. */
export function toSplittableLines(items: readonly CartLine[]): CartLine[] {
  return activeLines(items.map((line, index) => ({ ...line, id: line.id || `item-${index}` })));
}

/** An order that is split, with all its amounts. */
export type SplitOrder = Charges & {
  lines: readonly CartLine[];
  /** The price of the lines after their own discounts. */
  gross: number;
  /** What the voucher takes off the lines. */
  voucher: number;
  /** What the guests pay for the delivery. */
  ongkir: number;
  total: number;
  /** The step to which the branch rounds totals. */
  step: number;
};

/**
 * Builds a `SplitOrder`. Its rounding is the difference between the total and all other amounts.
 */
function assembleSplitOrder(
  lines: readonly CartLine[],
  total: number,
  charges: Charges,
  { voucher, ongkir, step }: Pick<SplitOrder, "voucher" | "ongkir" | "step">,
): SplitOrder {
  const gross = sumOfLines(lines);
  const listed = gross - voucher + ongkir + sumOfCharges({ ...charges, rounding: 0 });
  return { ...charges, lines, gross, voucher, ongkir, total, step, rounding: total - listed };
}

/** Builds the order to split from a bill whose charges are already calculated. */
export function toSplitOrder(bill: PayBill, step: number): SplitOrder {
  const { items, total, charges, delivery } = bill;
  const ongkir = Math.max(0, delivery.ongkir - delivery.ongkirCut);
  return assembleSplitOrder(items, total, charges, {
    voucher: discountOnWholeBill(bill),
    ongkir,
    step,
  });
}

/**
 * Builds the order to split from its lines, and calculates its charges. `storedTotal`: the total of
 * the stored sale; 0 if the order has none.
 */
export function calculateSplitOrder(
  lines: readonly CartLine[],
  params: Omit<SplitBillParams, "items">,
  settings: TillSettings,
  storedTotal: number,
): SplitOrder {
  const totals = billTotals(readPricedOrder({ ...params, items: lines }), settings);
  const { voucherAmt, ongkirNet } = totals;
  const off = { voucher: voucherAmt, ongkir: ongkirNet, step: settings.roundStep };
  return assembleSplitOrder(lines, storedTotal || totals.total, chargesOf(totals), off);
}

/** What one part pays if the order is split by item. */
export type PartShare = Charges & Record<"subtotal" | "voucher" | "ongkir" | "amount", number>;

type ItemSplit = Pick<Split, "count" | "partOf" | "kept">;

export function linesOfPart(
  order: SplitOrder,
  { partOf }: ItemSplit,
  partIndex: number,
): CartLine[] {
  return order.lines.filter(({ id }) => (partOf[id] ?? 0) === partIndex);
}

/**
 * What each part pays if the order is split by item: its dishes with their share of all charges.
 * The order's rounding is added to the delivery fee, and both are divided together. If their sum is
 * negative, it is divided together with the voucher. Then the amounts are rounded, and the last
 * part takes the difference.
 */
export function shareByItem(order: SplitOrder, split: ItemSplit): PartShare[] {
  const subtotals = Array.from({ length: split.count }, (_, partIndex) =>
    sumOfLines(linesOfPart(order, split, partIndex)),
  );
  const feeAndRounding = order.ongkir + order.rounding;
  const shares = subtotals.map((subtotal, partIndex) => {
    const share = (amount: number) => divideAmount(amount, subtotals)[partIndex] ?? 0;
    const [voucher, ongkir] = [share(order.voucher), share(order.ongkir)];
    const change =
      share(Math.max(0, feeAndRounding)) - share(order.voucher + Math.max(0, -feeAndRounding));
    const rounding = change - ongkir + voucher;
    const charges = { ...mapCharges((name) => share(order[name])), rounding };
    const amount = subtotal - voucher + ongkir + sumOfCharges(charges);
    return { ...charges, subtotal, voucher, ongkir, amount };
  });
  const amounts = roundShares(
    shares.map(({ amount }) => amount),
    order,
    split.kept,
  );
  return shares.map((share, partIndex) => {
    const amount = amounts[partIndex] ?? 0;
    return { ...share, rounding: share.rounding + amount - share.amount, amount };
  });
}

/**
 * Divides an amount among the parts, in proportion to their subtotals. The last part with dishes
 * takes the rounding difference, because nobody pays a part without dishes.
 */
function divideAmount(amount: number, subtotals: readonly number[]): number[] {
  const whole = subtotals.reduce((sum, subtotal) => sum + subtotal, 0);
  const last = whole > 0 ? subtotals.findLastIndex((each) => each > 0) : subtotals.length - 1;
  const shares = subtotals.map((subtotal, partIndex) => {
    if (partIndex === last) return 0;
    return roundHalfUp(whole > 0 ? (amount * subtotal) / whole : amount / subtotals.length);
  });
  const rest = amount - shares.reduce((sum, share) => sum + share, 0);
  return shares.map((share, partIndex) => (partIndex === last ? rest : share));
}

/**
 * Continues a split when a part of the sale is already paid. If the payments match parts of this
 * split, the other parts are still to be paid. If not, all payments together become the first part,
 * and the other parts share the rest. In a split by item, all dishes then belong to the last part,
 * because it isn't known which of them are paid.
 */
export function continueSplit(order: SplitOrder, split: Split, { visits }: Visits): Split {
  const newSplit = { ...split, earlier: 0, kept: [] };
  const { isPaid } = findParts(order, newSplit, { visits, fullyPaid: false });
  if (isPaid.filter(Boolean).length === visits.length) return newSplit;
  const last = split.count - 1;
  const partOf = Object.fromEntries(order.lines.map(({ id }) => [id, last]));
  return { ...newSplit, ...(split.mode === "perItem" && { partOf }), earlier: visits.length };
}

type Visits = Pick<GroupPaid, "visits">;

/** The amount of each part, and whether it is paid. */
export function findParts(
  order: SplitOrder,
  split: Split,
  { visits, fullyPaid }: Visits & Pick<GroupPaid, "fullyPaid">,
): { amounts: number[]; isPaid: boolean[] } {
  const { earlier, mode, count, typed } = split;
  if (earlier === 0) {
    const amounts = partAmounts(order, split, "last");
    return { amounts, isPaid: findPaidParts(amounts, { visits, fullyPaid }, split.kept) };
  }
  const kept = split.kept.slice(1);
  const paid = visits.slice(0, earlier).reduce((sum, visit) => sum + visit, 0);
  const rest = { ...order, total: Math.max(0, order.total - paid) };
  const otherAmounts =
    mode === "perItem"
      ? roundShares(
          shareByItem(order, split)
            .slice(1)
            .map(({ amount }) => amount),
          rest,
          kept,
        )
      : partAmounts(rest, { ...split, count: count - 1, typed: typed.slice(1), kept }, "last");
  const laterPayments = { visits: visits.slice(earlier), fullyPaid };
  return {
    amounts: [paid, ...otherAmounts],
    isPaid: [true, ...findPaidParts(otherAmounts, laterPayments, kept)],
  };
}

/**
 * Which parts are paid. If the whole sale is paid, all are. Otherwise a part is paid if one guest
 * has paid exactly its amount, and each guest's payment counts for one part only. Parts that were
 * known to be paid (`kept`) are matched first.
 */
export function findPaidParts(
  amounts: readonly number[],
  { visits, fullyPaid }: Pick<GroupPaid, "visits" | "fullyPaid">,
  kept: Split["kept"] = [],
): boolean[] {
  const left = [...visits];
  const matchPayment = (amount: number) => {
    const visit = amount > 0 ? left.indexOf(amount) : -1;
    if (visit >= 0) left.splice(visit, 1);
    return visit >= 0;
  };
  const isKept = amounts.map(
    (amount, partIndex) => kept[partIndex] !== undefined && matchPayment(amount),
  );
  return amounts.map((amount, partIndex) => fullyPaid || isKept[partIndex] || matchPayment(amount));
}

/**
 * The parameters for paying one part on the pay screen. The first part that is paid saves the whole
 * sale.
 */
export function toPartPayParams(
  { packaging: fee, ...params }: SplitBillParams,
  order: SplitOrder,
  bill: { total: number; method: SplitMethod; salesNum: string },
): PayParams {
  const orderCharges = readCharges(order);
  // The rounding belongs to the whole sale, not to this part.
  const { rounding, ...charges } = orderCharges;
  return {
    ...withoutEmptyFields(params),
    ...bill,
    items: order.lines,
    splitGroup: true,
    orderTotal: order.total,
    ...withoutEmptyFields(charges),
    orderCharges: withoutEmptyFields(orderCharges),
  };
}
