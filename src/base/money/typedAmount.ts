import { getCachedCurrency } from "./currency";
import { numGrouping } from "./format";

/** The number of digits that a JavaScript number can hold exactly. */
const MAX_DIGITS = 15;

/**
 * Reads a typed amount as a whole number. In rupiah, a point only separates groups of digits. In
 * dollars, it begins the cents, which are ignored.
 */
export function readTypedAmount(text: string): number {
  return Number(splitTypedAmount(text).whole);
}

/**
 * Formats a typed amount for its field, with separators. In dollars, a typed point stays. Otherwise
 * the cents that are typed next would become dollars.
 */
export function formatTypedAmount(text: string): string {
  const { whole, point } = splitTypedAmount(text);
  return (whole || point) && numGrouping(Number(whole)) + point;
}

function splitTypedAmount(text: string): { whole: string; point: "." | "" } {
  const point = getCachedCurrency().code === "AUD" && text.includes(".") ? "." : "";
  const [dollars = ""] = point ? text.split(point) : [text];
  return { whole: dollars.replace(/\D/g, "").slice(0, MAX_DIGITS), point };
}

/**
 * Cleans a typed number of pieces or people. Digits after a point are removed, but the point stays.
 * Otherwise the next digit would join those before the point.
 */
export function cleanTypedCount(text: string): string {
  const [whole = "", ...rest] = text.split(/[.,]/);
  const digits = whole.replace(/\D/g, "");
  return rest.length > 0 ? `${digits || 0}.` : digits;
}

/** Cuts off a typed text after 12 digits, for fields that never need more. */
export const limitTo12Digits = (text: string) => /^\D*(?:\d\D*){0,12}/.exec(text)?.[0] ?? "";
