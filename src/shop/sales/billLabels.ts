import { fill } from "../../base/i18n/fill";
import type { TextKey } from "../../base/i18n/lookup";
import { roundHalfUp } from "../../base/rounding";
import type { ServiceConfig } from "./billSettings";
import { FEE_DEFAULTS } from "./feeDefaults";

type Lookup = (key: TextKey) => string;

/** The name of a bill's service line; empty when there is no service charge. */
export function serviceLabel(
  t: Lookup,
  { enabled, type, rate, fromServer }: ServiceConfig,
): string {
  if (!enabled) return "";
  const label = type === "FIXED" ? t("serviceExclFixed") : fill(t("serviceExclRate"), { r: rate });
  return fromServer ? label : label + t("serviceEst");
}

/** What a bill was charged, which the merchant may have changed since: a rate that doesn't fit it isn't named. */
export function chargedServiceLabel(
  t: Lookup,
  service: ServiceConfig,
  charged: number,
  subtotal: number,
): string {
  const { type, rate, fixed } = service;
  const usual = type === "FIXED" ? fixed : roundHalfUp((subtotal * rate) / 100);
  return (usual === charged && serviceLabel(t, service)) || t("serviceCharge");
}

export function platformFeeLabel(t: Lookup): string {
  return fill(t("feeQEL"), { r: FEE_DEFAULTS.platformFeeRate * 100 });
}
