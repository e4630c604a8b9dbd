/** Reading what the backend sends, whatever it sends. */

import { roundHalfUp } from "./rounding";

export type JsonRecord = Record<string, unknown>;

/** undefined for a text that isn't JSON. */
export function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

export function isRecord(value: unknown): value is JsonRecord {
  return typeof value === "object" && value !== null;
}

/** The members of an object; of anything else, none. */
export function readRecord(value: unknown): JsonRecord {
  return isRecord(value) ? value : {};
}

export function readList(value: unknown): unknown[] {
  return Array.isArray(value) ? value : [];
}

/** What stands under the first of the names that holds anything, even when it is of no use. */
export function firstNonNull(record: JsonRecord, ...names: string[]): unknown {
  return names.map((name) => record[name]).find((value) => value !== undefined && value !== null);
}

/** The empty text for what is missing, or has parts of its own. */
export function readText(value: unknown): string {
  return isRecord(value) ? "" : String(value ?? "");
}

/** What people call something, on paper and on screens: with line breaks it could look like several things. */
export function oneLine(text: string): string {
  return text.replace(/\s+/g, (gap) => (/[\n\r\u2028\u2029]/.test(gap) ? " " : gap));
}

/** What somebody is called, or writes in place of that. */
export function readName(value: unknown): string {
  return oneLine(readText(value).trim());
}

/** NaN for what is no number. Null, false and the empty text count as 0. */
export function readNumber(value: unknown): number {
  if (typeof value === "number") return value;
  if (value === null || typeof value === "boolean") return Number(value);
  if (typeof value !== "string") return Number.NaN;
  const text = value.trim();
  return text === "" || /^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i.test(text)
    ? Number(text)
    : Number.NaN;
}

/** To the nearest whole number; 0 for what is no number. */
export function readWhole(value: unknown): number {
  const number = readNumber(value);
  return Number.isFinite(number) ? roundHalfUp(number) : 0;
}

/** As `readWhole`, for what can't be less than nothing. */
export function readCount(value: unknown): number {
  return Math.max(0, readWhole(value));
}

/** null for what is no number, and also for null and the empty text: nobody has set it. */
export function readOptionalNumber(value: unknown): number | null {
  const number = value === null || value === "" ? Number.NaN : readNumber(value);
  return Number.isFinite(number) ? number : null;
}

/** Whether it is written with the digits 0 to 9 alone. */
export function isDecimalId(value: unknown): boolean {
  return /^\d+$/.test(readText(value).trim());
}

/**
 * An id in digits; null for anything else. So is one above 2^53 - 1: its last digits would change, and
 * it would name something else.
 */
export function readId(value: unknown): number | null {
  const id = isDecimalId(value) ? Number(value) : Number.NaN;
  return Number.isSafeInteger(id) ? id : null;
}

/** A clear yes or no, in any of the ways in which the backend says it; null for all else. */
export function readYesNo(value: unknown): boolean | null {
  if (typeof value === "number" && Number.isFinite(value)) return value !== 0;
  const word = readText(value).trim().toLowerCase();
  if (["true", "1", "ya", "yes"].includes(word)) return true;
  return ["false", "0", "tidak", "no"].includes(word) ? false : null;
}

/** All that stands under the names: first in the first place, then in the next. */
function valuesUnder(places: readonly unknown[], names: readonly string[]): unknown[] {
  return places.map(readRecord).flatMap((place) => names.map((name) => place[name]));
}

/** The first value under any of the names, null included; undefined when there is none. */
export function firstDefined(places: readonly unknown[], names: readonly string[]): unknown {
  return valuesUnder(places, names).find((value) => value !== undefined);
}

/** The first clear yes or no under any of the names. */
export function findYesNo(places: readonly unknown[], names: readonly string[]): boolean | null {
  return (
    valuesUnder(places, names)
      .map(readYesNo)
      .find((answer) => answer !== null) ?? null
  );
}

/** The first text under any of the names that fits, trimmed; the empty text when none does. */
export function firstText(
  places: readonly unknown[],
  names: readonly string[],
  fits: RegExp = /./,
): string {
  const texts = valuesUnder(places, names).filter((value) => typeof value === "string");
  return texts.map((text) => text.trim()).find((text) => fits.test(text)) ?? "";
}

/** The first text or number under any of the names, as a text; the empty text when there is none. */
export function firstTextOrNumber(places: readonly unknown[], names: readonly string[]): string {
  const usable = valuesUnder(places, names).find(
    (value) => (typeof value === "string" && value.trim() !== "") || Number.isFinite(value),
  );
  return readText(usable).trim();
}
