import { getLang } from "../../base/i18n/language";
import { tr } from "../../base/i18n/lookup";
import { roundHalfUp } from "../../base/rounding";

/** Writes an amount in few characters: "12,5 rb" in Indonesian, "12.5 k" in English. */
export function compact(amount: number): string {
  if (amount >= 1_000_000) return `${shorten(amount / 1_000_000)} ${tr("unit_jt")}`;
  if (amount >= 1_000) return `${shorten(amount / 1_000)} ${tr("unit_rb")}`;
  return String(roundHalfUp(amount));
}

function shorten(value: number): string {
  const text = String(roundHalfUp(value * 10) / 10);
  return getLang() === "en" ? text : text.replace(".", ",");
}
