import { getCachedCurrency } from "./currency";
import { numGrouping } from "./format";

/** As many digits as a number holds exactly. */
const MAX_DIGITS = 15;

/**
 * What somebody means by an amount that was typed. Between rupiah a point only parts the groups of digits.
 * After dollars it begins the cents, which nobody counts here.
 */
export function readTypedAmount(text: string): number {
  return Number(partsOf(text).whole);
}

/**
 * What counts of it, as its field shows it: the digits in groups. A point stays, or the cents that are typed
 * after it would become dollars.
 */
export function showTypedAmount(text: string): string {
  const { whole, point } = partsOf(text);
  return (whole || point) && numGrouping(Number(whole)) + point;
}

function partsOf(text: string): { whole: string; point: "." | "" } {
  const point = getCachedCurrency().code === "AUD" && text.includes(".") ? "." : "";
  const [dollars = ""] = point ? text.split(point) : [text];
  return { whole: dollars.replace(/\D/g, "").slice(0, MAX_DIGITS), point };
}

/**
 * A number of pieces or people, as its field shows and keeps it. What follows a point isn't taken, but the point stays,
 * or the next digit would join those before it.
 */
export function typedCount(text: string): string {
  const [whole = "", ...rest] = text.split(/[.,]/);
  const digits = whole.replace(/\D/g, "");
  return rest.length > 0 ? `${digits || 0}.` : digits;
}

/** For fields in which nobody means more. */
export const first12Digits = (text: string) => /^\D*(?:\d\D*){0,12}/.exec(text)?.[0] ?? "";
