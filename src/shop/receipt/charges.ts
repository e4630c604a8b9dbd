import { type TextKey, tr } from "../../base/i18n/lookup";
import { rp } from "../../base/money/format";
import { readCount } from "../../base/reading";
import { whatCounts } from "../../base/whatCounts";
import type { ReceiptParams } from "../orders/params";
import { chargedServiceLabel, platformFeeLabel } from "../sales/billLabels";
import { type Charges, type Delivery, readCharges, readDelivery } from "../sales/billRecords";
import type { ServiceConfig } from "../sales/billSettings";

/** What stands on a receipt between the dishes and the total, on screen, in texts and on paper. */

/** Whatever has no row is absent. */
export type ReceiptCharges = Partial<Charges & Delivery> & {
  discount?: number;
  tip?: number;
  voucherCode?: string;
  /** What the total holds beside all that is known. */
  other?: number;
  /** What was sold, and is no longer, since the whole sale is void. */
  takenBack?: number;
};

export type ChargeName = keyof ReceiptCharges;

type Bill = Pick<ReceiptParams, "items" | ChargeName>;

export function receiptCharges({ items = [], ...bill }: Bill): ReceiptCharges {
  // The lines stand there with their own discounts taken off already.
  const ownDiscounts = items.reduce((sum, { discount = 0 }) => sum + discount, 0);
  return whatCounts({
    discount: Math.max(0, (bill.discount ?? 0) - ownDiscounts),
    tip: readCount(bill.tip),
    voucherCode: bill.voucherCode,
    other: readCount(bill.other),
    takenBack: readCount(bill.takenBack),
    ...readCharges(bill),
    ...readDelivery(bill),
  });
}

type Row = {
  label: TextKey | ((bill: Charged, service: ServiceConfig) => string);
  /** What it does to the total; 0 for what is contained in the dishes, and for the rest that is found by them. */
  adds: 1 | 0 | -1;
  sign?: "+" | "-";
};

/** As people read them from top to bottom. */
const ROWS: Readonly<Record<ChargeName, Row>> = {
  discount: { label: "rc_discount", adds: -1, sign: "-" },
  service: { label: serviceRowLabel, adds: 1 },
  tip: { label: "pay_tip_row", adds: 1, sign: "+" },
  feeQEL: { label: () => platformFeeLabel(tr), adds: 1 },
  packaging: { label: "packaging", adds: 1 },
  tax: { label: "ok_tax", adds: 0 },
  voucherCode: { label: "rc_voucher", adds: 0 },
  ongkir: { label: "ongkir", adds: 1 },
  ongkirCut: { label: "rc_ongkir_cut", adds: -1, sign: "-" },
  rounding: { label: "rounding", adds: 1 },
  other: { label: "sync_kind_other", adds: 0 },
  takenBack: { label: "hist_st_void", adds: -1, sign: "-" },
};

/** What the charges add to the dishes. */
export function addedBy(charges: ReceiptCharges): number {
  const names = Object.keys(ROWS) as ChargeName[];
  return names.reduce((sum, name) => sum + ROWS[name].adds * (Number(charges[name]) || 0), 0);
}

/** On receipts, card and member stand between the two parts. */
export const DELIVERY_CHARGES: readonly ChargeName[] = [
  "ongkir",
  "ongkirCut",
  "rounding",
  "other",
  "takenBack",
];
const ALL_CHARGES = Object.keys(ROWS) as ChargeName[];
export const BILL_CHARGES = ALL_CHARGES.filter((name) => !DELIVERY_CHARGES.includes(name));

export type ChargeRow = { label: string; amount: string };

/** The subtotal is that of the dishes above the charges; several bills together have none. */
type Charged = { charges: ReceiptCharges; subtotal?: number };

export function serviceRowLabel(
  { charges: { service = 0, discount = 0 }, subtotal = Number.NaN }: Charged,
  config: ServiceConfig,
): string {
  return chargedServiceLabel(tr, config, service, subtotal - discount);
}

export function chargeRows(
  bill: Charged,
  service: ServiceConfig,
  order: readonly ChargeName[] = ALL_CHARGES,
): ChargeRow[] {
  return order.flatMap((name) => {
    const value = bill.charges[name];
    if (value === undefined) return [];
    const { label, sign = "" } = ROWS[name];
    return {
      label: typeof label === "string" ? tr(label) : label(bill, service),
      amount: typeof value === "string" ? value : sign + rp(value),
    };
  });
}
