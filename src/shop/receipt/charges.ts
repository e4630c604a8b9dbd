/**
 * The rows between the dishes and the total of a receipt: on the screen, in messages and on printed
 * receipts.
 */

import { type TextKey, tr } from "../../base/i18n/lookup";
import { rp } from "../../base/money/format";
import { readCount } from "../../base/reading";
import { withoutEmptyFields } from "../../base/withoutEmptyFields";
import type { ReceiptParams } from "../orders/params";
import { chargedServiceLabel, platformFeeLabel } from "../sales/billLabels";
import type { ServiceConfig } from "../sales/billSettings";
import {
  type Charges,
  type Delivery,
  readCharges,
  readDelivery,
  sumOfCharges,
} from "../sales/guestsAndCharges";

/**
 * The charges and discounts of a receipt. A charge that is missing here has no row on the receipt.
 */
export type ReceiptCharges = Partial<Charges & Delivery> & {
  discount?: number;
  tip?: number;
  voucherCode?: string;
  /** The part of the total that dishes and known charges don't explain. */
  other?: number;
  /** Only if the whole sale is void: the former price of its dishes, which is subtracted again. */
  takenBack?: number;
};

export type ChargeName = keyof ReceiptCharges;

type BillWithCharges = Pick<ReceiptParams, "items" | ChargeName>;

export function receiptCharges({ items = [], ...bill }: BillWithCharges): ReceiptCharges {
  // The prices of the lines are shown with their own discounts already subtracted.
  const ownDiscounts = items.reduce((sum, { discount = 0 }) => sum + discount, 0);
  return withoutEmptyFields({
    discount: Math.max(0, (bill.discount ?? 0) - ownDiscounts),
    tip: readCount(bill.tip),
    voucherCode: bill.voucherCode,
    other: readCount(bill.other),
    takenBack: readCount(bill.takenBack),
    ...readCharges(bill),
    ...readDelivery(bill),
  });
}

type Translate = (key: TextKey) => string;

type Row = {
  /** The name of the row. `service`: the name of the service charge on this bill. */
  label: TextKey | ((t: Translate, service: string) => string);
  sign?: "+" | "-";
};

/** The rows of all charges, in the sequence in which the screen lists them. */
const ROWS: Readonly<Record<ChargeName, Row>> = {
  discount: { label: "rc_discount", sign: "-" },
  service: { label: (_, service) => service },
  tip: { label: "pay_tip_row", sign: "+" },
  feeQEL: { label: platformFeeLabel },
  packaging: { label: "packaging" },
  tax: { label: "ok_tax" },
  voucherCode: { label: "rc_voucher" },
  ongkir: { label: "ongkir" },
  ongkirCut: { label: "rc_ongkir_cut", sign: "-" },
  rounding: { label: "rounding" },
  other: { label: "sync_kind_other" },
  takenBack: { label: "hist_st_void", sign: "-" },
};

export function chargeLabel(t: Translate, name: ChargeName, service: string): string {
  const { label } = ROWS[name];
  return typeof label === "string" ? t(label) : label(t, service);
}

/**
 * What the charges add to the price of the dishes. Leaves out `other`, which is calculated from
 * this sum.
 */
export function sumOfReceiptCharges(charges: ReceiptCharges): number {
  const { tip = 0, ongkir = 0, discount = 0, ongkirCut = 0, takenBack = 0 } = charges;
  return sumOfCharges(charges) + tip + ongkir - discount - ongkirCut - takenBack;
}

/**
 * The charges in the lower part of a receipt. The approval code of a card and the member are shown
 * above them.
 */
export const LOWER_RECEIPT_CHARGES: readonly ChargeName[] = [
  "ongkir",
  "ongkirCut",
  "rounding",
  "other",
  "takenBack",
];
const ALL_CHARGES = Object.keys(ROWS) as ChargeName[];
export const UPPER_RECEIPT_CHARGES = ALL_CHARGES.filter(
  (name) => !LOWER_RECEIPT_CHARGES.includes(name),
);

export type ChargeRow = { label: string; amount: string };

/** `subtotal`: the price of the dishes. Missing if the charges are those of several bills. */
type ChargesAndSubtotal = { charges: ReceiptCharges; subtotal?: number };

export function serviceRowLabel(
  { charges: { service = 0, discount = 0 }, subtotal = Number.NaN }: ChargesAndSubtotal,
  config: ServiceConfig,
  t: Translate = tr,
): string {
  return chargedServiceLabel(t, config, service, subtotal - discount);
}

export function chargeRows(
  bill: ChargesAndSubtotal,
  service: ServiceConfig,
  names: readonly ChargeName[] = ALL_CHARGES,
): ChargeRow[] {
  return names.flatMap((name) => {
    const value = bill.charges[name];
    if (value === undefined) return [];
    const { sign = "" } = ROWS[name];
    return {
      label: chargeLabel(tr, name, serviceRowLabel(bill, service)),
      amount: typeof value === "string" ? value : sign + rp(value),
    };
  });
}
