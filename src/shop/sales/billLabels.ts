import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import type { TextKey } from "../../base/i18n/lookup";
import { roundHalfUp } from "../../base/rounding";
import type { ServiceConfig } from "./billSettings";
import { FEE_DEFAULTS } from "./feeDefaults";

type Translate = (key: TextKey) => string;

/** The name of the service charge on a bill; empty if the merchant has switched the charge off. */
export function serviceLabel(
  t: Translate,
  { enabled, type, rate, fromServer }: ServiceConfig,
): string {
  if (!enabled) return "";
  const label =
    type === "FIXED" ? t("serviceExclFixed") : fillPlaceholders(t("serviceExclRate"), { r: rate });
  return fromServer ? label : label + t("serviceEst");
}

/**
 * The name of the service charge on a bill that was charged earlier. It shows the rate only if
 * `charged` fits the present settings, because the merchant may have changed them since.
 */
export function chargedServiceLabel(
  t: Translate,
  service: ServiceConfig,
  charged: number,
  subtotal: number,
): string {
  const { type, rate, fixed } = service;
  const presentCharge = type === "FIXED" ? fixed : roundHalfUp((subtotal * rate) / 100);
  return (presentCharge === charged && serviceLabel(t, service)) || t("serviceCharge");
}

export function platformFeeLabel(t: Translate): string {
  return fillPlaceholders(t("feeQEL"), { r: FEE_DEFAULTS.platformFeeRate * 100 });
}
