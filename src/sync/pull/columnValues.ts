/** How a value of the backend becomes a value of the database. */

import { readNumber, readText } from "../../base/reading";

export function toText(value: unknown): string | null {
  return value === undefined || value === null ? null : readText(value);
}

/** What is missing, or no number, gives `otherwise`; null is a 0. */
export function toNumber(value: unknown, otherwise = 0): number {
  // Unlike other readers this one knows hexadecimal, octal and binary texts too.
  const number = typeof value === "string" ? Number(value) : readNumber(value);
  return Number.isFinite(number) ? number : otherwise;
}

/** Missing and null give `otherwise`. The text "1" is a yes, the text "true" is none. */
export function toFlag(value: unknown, otherwise: 0 | 1): 0 | 1 {
  if (value === undefined || value === null) return otherwise;
  return toNumber(value) === 0 ? 0 : 1;
}
