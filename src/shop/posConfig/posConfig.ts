import {
  type JsonRecord,
  readCount,
  readNumber,
  readOptionalNumber,
  readRecord,
} from "../../base/reading";
import { roundHalfUp } from "../../base/rounding";
import { parseMemberLookupEnabled } from "../members/memberIdentity";
import { type PaymentMethodFlags, parsePaymentMethods } from "./paymentMethods";
import { parseRequirePaymentProof } from "./paymentProof";
import { type PrintDestination, readPrintDestinations } from "./printDestinations";

/** The merchant's settings for a terminal. */
export type PosConfig = {
  stockAlertEnabled: boolean;
  defaultLowStockThreshold: number;
  /**
   * How many minutes guests may stay at a table. `timerWarnBeforeMin`: how long before the end
   * staff are warned.
   */
  timerDefaultLimitMin: number;
  timerWarnBeforeMin: number;
  /** The behaviour settings as the backend sent them, with the switches of many screens. */
  posBehavior: JsonRecord;
  memberLookupEnabled: boolean;
  paymentMethods: PaymentMethodFlags;
  requirePaymentProof: boolean;
  deliveryFee: DeliveryFeeSchedule;
  /** The step to which this terminal rounds totals; null if the merchant's general step applies. */
  roundingStep: number | null;
  workforce: WorkforceGates;
  printDestinations: PrintDestination[];
};

/** The fee in currency units; null for each part that the merchant hasn't set. */
export type DeliveryFeeSchedule = {
  base: number | null;
  perKm: number | null;
  min: number | null;
  max: number | null;
};

/**
 * Whether the merchant requires a PIN and an open cash session before the cashier can sell. The app
 * only shows these rules, on the shift screen, and doesn't check them.
 */
export type WorkforceGates = { requirePinForPos: boolean; requireCashRegisterForPos: boolean };

export function readPosConfig(answer: unknown): PosConfig {
  const config = readRecord(answer);
  const stock = readRecord(config.stock);
  const timer = readRecord(config.timer);
  return {
    stockAlertEnabled: stock.alertEnabled !== false,
    defaultLowStockThreshold: readSetting(stock.defaultLowStockThreshold, 5),
    timerDefaultLimitMin: readSetting(timer.defaultLimitMin, 90),
    timerWarnBeforeMin: readSetting(timer.warnBeforeMin, 10),
    posBehavior: readRecord(config.posBehaviorSettings),
    memberLookupEnabled: parseMemberLookupEnabled(config),
    paymentMethods: parsePaymentMethods(config),
    requirePaymentProof: parseRequirePaymentProof(config),
    deliveryFee: readDeliveryFee(config.deliveryFee),
    roundingStep: readRoundingStep(config.roundingStep),
    workforce: readWorkforceGates(config.workforce),
    printDestinations: readPrintDestinations(config.printDestinations),
  };
}

export function readDeliveryFee(fee: unknown): DeliveryFeeSchedule {
  const { base, perKm, min, max } = readRecord(fee);
  return {
    base: readAmount(base),
    perKm: readAmount(perKm),
    min: readAmount(min),
    max: readAmount(max),
  };
}

export function readRoundingStep(step: unknown): number | null {
  return readCount(step) || null;
}

export function readWorkforceGates(gates: unknown): WorkforceGates {
  const { requirePinForPos, requireCashRegisterForPos } = readRecord(gates);
  return {
    requirePinForPos: requirePinForPos === true,
    requireCashRegisterForPos: requireCashRegisterForPos === true,
  };
}

function readAmount(value: unknown): number | null {
  const amount = readOptionalNumber(value);
  return amount !== null && amount >= 0 ? amount : null;
}

/** Reads a whole number. Here null counts as 0, and an invalid or missing value as `otherwise`. */
function readSetting(value: unknown, otherwise: number): number {
  const count = readNumber(value);
  return Number.isFinite(count) && count >= 0 ? roundHalfUp(count) : otherwise;
}
