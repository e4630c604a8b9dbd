import { roundHalfUp } from "../../base/rounding";
import type { DeliveryFeeSchedule } from "../posConfig/posConfig";
import { FEE_DEFAULTS } from "./feeDefaults";

const isAmount = (value: unknown): value is number => typeof value === "number" && value >= 0;

/**
 * The default delivery fee of a sales mode. If `schedule` has a base fee, returns that fee for
 * every mode, even for "DINE IN".
 */
export function defaultOngkirForMode(mode: string, schedule?: DeliveryFeeSchedule | null): number {
  if (isAmount(schedule?.base)) return roundHalfUp(schedule.base);
  const byMode: Readonly<Record<string, number>> = FEE_DEFAULTS.ongkirByMode;
  return byMode[mode.trim().toUpperCase()] ?? 0;
}

/**
 * The delivery fee for a distance. If the merchant's minimum is above the maximum, the maximum
 * counts.
 */
export function calculateDeliveryFee(
  distanceKm: number,
  schedule?: DeliveryFeeSchedule | null,
): number {
  if (!schedule || !Number.isFinite(distanceKm) || distanceKm < 0) return 0;
  const { base, perKm, min, max } = schedule;
  const fee = roundHalfUp((isAmount(base) ? base : 0) + (isAmount(perKm) ? perKm : 0) * distanceKm);
  const raised = isAmount(min) ? Math.max(fee, roundHalfUp(min)) : fee;
  return isAmount(max) ? Math.min(raised, roundHalfUp(max)) : raised;
}
