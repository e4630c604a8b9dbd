import { fill } from "../../base/i18n/fill";
import type { TextKey } from "../../base/i18n/lookup";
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

export function platformFeeLabel(t: Lookup): string {
  return fill(t("feeQEL"), { r: FEE_DEFAULTS.platformFeeRate * 100 });
}
