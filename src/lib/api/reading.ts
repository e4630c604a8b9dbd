import { roundHalfUp } from "../rounding";

/** Reading what the backend sends, whatever it sends. */

export type JsonRecord = Record<string, unknown>;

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

/** The member under the first of the names that holds anything, even when it is of no use. */
export function readFirst(record: JsonRecord, ...names: string[]): unknown {
  return names.map((name) => record[name]).find((value) => value !== undefined && value !== null);
}

/** A missing value reads as the empty text. */
export function readText(value: unknown): string {
  return String(value ?? "");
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
