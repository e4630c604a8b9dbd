import { roundHalfUp } from "../rounding";
import { getCachedCurrency } from "./currency";
import { numGrouping } from "./format";

/** As many digits as a number holds exactly. */
const MAX_DIGITS = 15;

/**
 * What somebody means by an amount that was typed, in whole units. Between rupiah a point only parts the
 * groups of digits; after dollars it begins the cents.
 */
export function readTypedAmount(text: string): number {
  const { whole, cents } = partsOf(text);
  return roundHalfUp(Number(`${whole || 0}.${cents || 0}`));
}

/** The same text as its field shows it: the digits in groups, and a point that was typed. */
export function showTypedAmount(text: string): string {
  const { whole, cents } = partsOf(text);
  if (whole === "" && cents === undefined) return "";
  return numGrouping(Number(whole)) + (cents === undefined ? "" : `.${cents}`);
}

function partsOf(text: string): { whole: string; cents?: string } {
  const hasCents = getCachedCurrency().code === "AUD" && text.includes(".");
  const point = hasCents ? text.indexOf(".") : text.length;
  const digits = (part: string) => part.replace(/\D/g, "");
  const whole = digits(text.slice(0, point)).slice(0, MAX_DIGITS);
  return hasCents ? { whole, cents: digits(text.slice(point)).slice(0, 2) } : { whole };
}
