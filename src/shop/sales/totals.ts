import { readCount, readOptionalNumber } from "../../base/reading";
import { roundHalfUp } from "../../base/rounding";
import { type AppliedVoucher, isOngkirVoucher } from "../vouchers/appliedVoucher";
import { FEE_DEFAULTS, TAX_DEFAULT } from "./feeDefaults";
import { type Charges, type Fee, readCharges, sumOfCharges } from "./guestsAndCharges";

/** A number, also as text. A default is used if it is missing or invalid. */
type Numeric = number | string | null;

export type TotalsInput = {
  /** The sum of all lines that aren't voided, before discounts. */
  gross?: Numeric;
  /** The sum of the lines' discounts. `discountTotal` is another name for the same value. */
  discount?: Numeric;
  discountTotal?: Numeric;
  /** The delivery fee. */
  ongkir?: Numeric;
  packaging?: Numeric;
  voucher?: Partial<AppliedVoucher> | null;
  /** In percent. The prices include the tax. */
  taxRate?: Numeric;
  serviceEnabled?: boolean;
  serviceType?: string;
  /** In percent. */
  serviceRate?: Numeric;
  serviceFixed?: Numeric;
  /** Whether the order came through a delivery platform, which costs a platform fee. */
  qelOrder?: boolean;
  roundStep?: Numeric;
};

/** All amounts are in whole currency units. */
export type TotalsResult = Omit<Charges, "tax"> & {
  subtotalGross: number;
  discountTotal: number;
  /**
   * Whether the discounts were more than the price of the dishes. They are then cut to that price.
   */
  backstopHit: boolean;
  /** What the voucher takes off the dishes. `ongkirCut`: what it takes off the delivery fee. */
  voucherAmt: number;
  ongkirCut: number;
  ongkirNet: number;
  /** The price of the dishes after discounts and voucher. */
  subtotal: number;
  /** The tax that `subtotal` contains. It is never added. */
  taxIncl: number;
  taxRate: number;
  /** The total before rounding. */
  bruto: number;
  /** The rounded total that the guest pays. A tip isn't part of it. */
  total: number;
  isOngkirVoucher: boolean;
  useOngkirCut: boolean;
  isPercentVoucher: boolean;
};

/**
 * Calculates the discounts, charges and total of a bill. Screens call it at every change, so it
 * reads nothing from the database.
 */
export function totals(bill: TotalsInput): TotalsResult {
  const subtotalGross = readCount(bill.gross);
  const discounts = readCount(bill.discount ?? bill.discountTotal);
  const discountTotal = Math.min(discounts, subtotalGross);
  const ongkir = readCount(bill.ongkir);
  const voucher = applyVoucher(bill.voucher ?? {}, {
    gross: subtotalGross,
    discounted: subtotalGross - discountTotal,
    ongkir,
  });
  const ongkirNet = ongkir - voucher.ongkirCut;
  const subtotal = subtotalGross - discountTotal - voucher.voucherAmt;

  const givenTax = readOptionalNumber(bill.taxRate) ?? -1;
  const taxRate = givenTax >= 0 && givenTax <= 100 ? givenTax : TAX_DEFAULT;
  const fees: Record<Fee, number> = {
    service: calculateServiceCharge(subtotal, bill),
    feeQEL: bill.qelOrder ? roundHalfUp(subtotal * FEE_DEFAULTS.platformFeeRate) : 0,
    packaging: readCount(bill.packaging),
  };

  const bruto = subtotal + ongkirNet + sumOfCharges(fees);
  const step = readCount(bill.roundStep) || FEE_DEFAULTS.roundStep;
  const total = roundHalfUp(bruto / step) * step;
  return {
    subtotalGross,
    discountTotal,
    backstopHit: discounts > subtotalGross,
    ...voucher,
    ongkirNet,
    subtotal,
    taxIncl: roundHalfUp((subtotal * taxRate) / (100 + taxRate)),
    taxRate,
    ...fees,
    bruto,
    total,
    rounding: total - bruto,
  };
}

/** Picks the charges (tax, service, fees and rounding) out of a bill's totals. */
export function chargesOf({ taxIncl: tax, ...amounts }: TotalsResult): Charges {
  return readCharges({ ...amounts, tax });
}

/**
 * Calculates what a voucher takes off. A delivery voucher never lowers the price of the dishes,
 * even if there is no delivery fee.
 */
function applyVoucher(
  voucher: Partial<AppliedVoucher>,
  { gross, discounted, ongkir }: Record<"gross" | "discounted" | "ongkir", number>,
) {
  const amount = readCount(voucher.amount);
  const rate = readOptionalNumber(voucher.rate);
  const forOngkir = isOngkirVoucher(voucher);
  const isPercent = !forOngkir && (rate !== null || voucher.kind?.includes("%") === true);
  const percent = Math.min(100, Math.max(0, rate ?? amount));
  const worth = isPercent ? roundHalfUp((discounted * percent) / 100) : amount;

  const max = readOptionalNumber(voucher.maxAmount) ?? -1;
  const cap = max >= 0 ? roundHalfUp(max) : Number.POSITIVE_INFINITY;
  const isMinSpendReached = gross >= readCount(voucher.minSpend);
  const cut = isMinSpendReached ? Math.min(worth, cap, forOngkir ? ongkir : discounted) : 0;
  return {
    voucherAmt: forOngkir ? 0 : cut,
    ongkirCut: forOngkir ? cut : 0,
    isOngkirVoucher: forOngkir,
    useOngkirCut: forOngkir && ongkir > 0 && isMinSpendReached,
    isPercentVoucher: isPercent,
  };
}

function calculateServiceCharge(subtotal: number, bill: TotalsInput): number {
  if (bill.serviceEnabled === false) return 0;
  if (bill.serviceType === "FIXED") return readCount(bill.serviceFixed);
  const givenRate = readOptionalNumber(bill.serviceRate) ?? -1;
  const rate = givenRate >= 0 ? givenRate : FEE_DEFAULTS.serviceRate * 100;
  return roundHalfUp((subtotal * rate) / 100);
}
