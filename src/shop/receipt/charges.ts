import { type TextKey, tr } from "../../base/i18n/lookup";
import { rp } from "../../base/money/format";
import { readCount, readWhole } from "../../base/reading";
import type { ReceiptParams } from "../orders/params";
import { platformFeeLabel, serviceLabel } from "../sales/billLabels";
import type { ServiceConfig } from "../sales/billSettings";

/** What stands on a receipt between the dishes and the total, on screen, in texts and on paper. */

/** Whatever has no row is absent. The tax is contained in the prices. */
export type Charges = {
  discount?: number;
  service?: number;
  tip?: number;
  feeQEL?: number;
  packaging?: number;
  tax?: number;
  voucherCode?: string;
  ongkir?: number;
  ongkirCut?: number;
  rounding?: number;
  other?: number;
};

export type ChargeName = keyof Charges;

type Bill = Pick<ReceiptParams, "items" | ChargeName>;

export function receiptCharges({ items = [], ...bill }: Bill): Charges {
  // The lines stand there with their own discounts taken off already.
  const ownDiscounts = items.reduce((sum, { discount = 0 }) => sum + discount, 0);
  const charges: Charges = {
    discount: Math.max(0, (bill.discount ?? 0) - ownDiscounts),
    service: readCount(bill.service),
    tip: readCount(bill.tip),
    feeQEL: readCount(bill.feeQEL),
    packaging: readCount(bill.packaging),
    tax: readCount(bill.tax),
    voucherCode: bill.voucherCode,
    ongkir: Math.max(0, bill.ongkir ?? 0),
    ongkirCut: readCount(bill.ongkirCut),
    rounding: readWhole(bill.rounding),
    other: readCount(bill.other),
  };
  return Object.fromEntries(Object.entries(charges).filter(([, value]) => value));
}

/** What the charges add to the dishes. */
export function addedBy(charges: Charges): number {
  const { service = 0, tip = 0, feeQEL = 0, packaging = 0, ongkir = 0, rounding = 0 } = charges;
  const { discount = 0, ongkirCut = 0 } = charges;
  return service + tip + feeQEL + packaging + ongkir + rounding - discount - ongkirCut;
}

const LABELS = {
  discount: "rc_discount",
  tip: "pay_tip_row",
  packaging: "packaging",
  tax: "ok_tax",
  voucherCode: "rc_voucher",
  ongkir: "ongkir",
  ongkirCut: "rc_ongkir_cut",
  rounding: "rounding",
  other: "sync_kind_other",
} as const satisfies Partial<Record<ChargeName, TextKey>>;

const SIGNS: Partial<Record<ChargeName, string>> = { discount: "-", ongkirCut: "-", tip: "+" };

/** As people read them from top to bottom. On receipts, card and member stand between the two parts. */
export const BILL_CHARGES: readonly ChargeName[] = [
  "discount",
  "service",
  "tip",
  "feeQEL",
  "packaging",
  "tax",
  "voucherCode",
];
export const DELIVERY_CHARGES: readonly ChargeName[] = ["ongkir", "ongkirCut", "rounding", "other"];
const ALL_CHARGES = [...BILL_CHARGES, ...DELIVERY_CHARGES];

export type ChargeRow = { label: string; amount: string };

export function chargeRows(
  charges: Charges,
  service: ServiceConfig,
  order: readonly ChargeName[] = ALL_CHARGES,
): ChargeRow[] {
  return order.flatMap((name) => {
    const value = charges[name];
    if (value === undefined) return [];
    const amount = typeof value === "string" ? value : (SIGNS[name] ?? "") + rp(value);
    return { label: labelOf(name, service), amount };
  });
}

function labelOf(name: ChargeName, service: ServiceConfig): string {
  if (name === "service") return serviceLabel(tr, service);
  return name === "feeQEL" ? platformFeeLabel(tr) : tr(LABELS[name]);
}
