/** Reading what the backend sends, whatever it sends. */

export type JsonRecord = Record<string, unknown>;

export function isRecord(value: unknown): value is JsonRecord {
  return typeof value === "object" && value !== null;
}

/** The members of an object; of anything else, none. */
export function readRecord(value: unknown): JsonRecord {
  return isRecord(value) ? value : {};
}

/** A missing value reads as the empty text. */
export function readText(value: unknown): string {
  return String(value ?? "");
}
