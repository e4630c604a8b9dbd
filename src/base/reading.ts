/** Reads values whose types aren't certain, such as those in the backend's answers. */

import { roundHalfUp } from "./rounding";

export type JsonRecord = Record<string, unknown>;

/** Returns undefined if the text isn't JSON. */
export function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/** Whether a value is an object. Lists count too. */
export function isRecord(value: unknown): value is JsonRecord {
  return typeof value === "object" && value !== null;
}

/** Returns an object or a list as it is, and an empty object for any other value. */
export function readRecord(value: unknown): JsonRecord {
  return isRecord(value) ? value : {};
}

export function readList(value: unknown): unknown[] {
  return Array.isArray(value) ? value : [];
}

/** Returns the first value under these names that isn't null or undefined, whatever its type. */
export function firstNonNull(record: JsonRecord, ...names: string[]): unknown {
  return names.map((name) => record[name]).find((value) => value !== undefined && value !== null);
}

/** Returns a value as text; empty for null, undefined, objects and lists. */
export function readText(value: unknown): string {
  return isRecord(value) ? "" : String(value ?? "");
}

/**
 * Replaces line breaks with blanks. With line breaks, a name could look like several entries on
 * paper or on a screen.
 */
export function removeLineBreaks(text: string): string {
  return text.replace(/\s+/g, (gap) => (/[\n\r\u2028\u2029]/.test(gap) ? " " : gap));
}

/** Reads a name as one line, without blanks around it. */
export function readName(value: unknown): string {
  return removeLineBreaks(readText(value).trim());
}

/**
 * Reads a number, also from a text. Returns NaN if it isn't a number. null, false and an empty text
 * count as 0, and true counts as 1.
 */
export function readNumber(value: unknown): number {
  if (typeof value === "number") return value;
  if (value === null || typeof value === "boolean") return Number(value);
  if (typeof value !== "string") return Number.NaN;
  const text = value.trim();
  return text === "" || /^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i.test(text)
    ? Number(text)
    : Number.NaN;
}

/** Reads a number and rounds it to a whole one. Returns 0 if it isn't a number. */
export function readWhole(value: unknown): number {
  const number = readNumber(value);
  return Number.isFinite(number) ? roundHalfUp(number) : 0;
}

/** Reads a number and rounds it to a whole one. Returns 0 if it is negative or isn't a number. */
export function readCount(value: unknown): number {
  return Math.max(0, readWhole(value));
}

/**
 * Reads a number. Returns null if it isn't one, and also for null and an empty text, which mean
 * that nothing is set.
 */
export function readOptionalNumber(value: unknown): number | null {
  const number = value === null || value === "" ? Number.NaN : readNumber(value);
  return Number.isFinite(number) ? number : null;
}

/** Whether a value consists only of the digits 0 to 9, apart from blanks around them. */
export function isDecimalId(value: unknown): boolean {
  return /^\d+$/.test(readText(value).trim());
}

/**
 * Reads an id that consists of digits. Returns null for anything else, and for an id that is too
 * large for a JavaScript number: its last digits would change.
 */
export function readId(value: unknown): number | null {
  const id = isDecimalId(value) ? Number(value) : Number.NaN;
  return Number.isSafeInteger(id) ? id : null;
}

/**
 * Reads a yes or no that may be a boolean, a number or a word such as "ya". Returns null for
 * anything else.
 */
export function readYesNo(value: unknown): boolean | null {
  if (typeof value === "number" && Number.isFinite(value)) return value !== 0;
  const word = readText(value).trim().toLowerCase();
  if (["true", "1", "ya", "yes"].includes(word)) return true;
  return ["false", "0", "tidak", "no"].includes(word) ? false : null;
}

/** Lists the values that the objects in `places` have under these names, object by object. */
function valuesUnder(places: readonly unknown[], names: readonly string[]): unknown[] {
  return places.map(readRecord).flatMap((place) => names.map((name) => place[name]));
}

/** Returns the first value under any of these names, even null; undefined if there is none. */
export function firstDefined(places: readonly unknown[], names: readonly string[]): unknown {
  return valuesUnder(places, names).find((value) => value !== undefined);
}

/** Returns the first clear yes or no under any of these names; null if there is none. */
export function findYesNo(places: readonly unknown[], names: readonly string[]): boolean | null {
  return (
    valuesUnder(places, names)
      .map(readYesNo)
      .find((answer) => answer !== null) ?? null
  );
}

/**
 * Returns the first text under any of these names that matches `fits`, trimmed; empty if there is
 * none.
 */
export function firstText(
  places: readonly unknown[],
  names: readonly string[],
  fits: RegExp = /./,
): string {
  const texts = valuesUnder(places, names).filter((value) => typeof value === "string");
  return texts.map((text) => text.trim()).find((text) => fits.test(text)) ?? "";
}

/** Returns the first text or number under any of these names, as a text; empty if there is none. */
export function firstTextOrNumber(places: readonly unknown[], names: readonly string[]): string {
  const usable = valuesUnder(places, names).find(
    (value) => (typeof value === "string" && value.trim() !== "") || Number.isFinite(value),
  );
  return readText(usable).trim();
}
