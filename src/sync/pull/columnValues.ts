/** Converts values of the backend's answers to values for database columns. */

import { readNumber, readText } from "../../base/reading";

export function toColumnText(value: unknown): string | null {
  return value === undefined || value === null ? null : readText(value);
}

/**
 * Returns the value as a number, or `otherwise` if it is missing or isn't a number. null and an
 * empty text become 0.
 */
export function toColumnNumber(value: unknown, otherwise = 0): number {
  // `Number` also reads hexadecimal, octal and binary texts, which other readers don't.
  const number = typeof value === "string" ? Number(value) : readNumber(value);
  return Number.isFinite(number) ? number : otherwise;
}

/**
 * Returns the value as the 0 or 1 of a flag column, or `otherwise` if it is missing or null. The
 * text "1" becomes 1, but the text "true" becomes 0.
 */
export function toColumnFlag(value: unknown, otherwise: 0 | 1): 0 | 1 {
  if (value === undefined || value === null) return otherwise;
  return toColumnNumber(value) === 0 ? 0 : 1;
}
