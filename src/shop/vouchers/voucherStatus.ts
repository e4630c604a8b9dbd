import { type JsonRecord, readCount, readText, readWhole } from "../../base/reading";

/** In this order: usable, locked for a sale in progress, used up, expired, not valid yet. */
export const VOUCHER_STATUSES = [
  "tersedia",
  "terkunci",
  "terpakai",
  "kadaluwarsa",
  "belum_berlaku",
] as const;

export type VoucherStatus = (typeof VOUCHER_STATUSES)[number];

const STATUS_OF_WORD = new Map<string, VoucherStatus>([
  ["available", "tersedia"],
  ["locked", "terkunci"],
  ["used", "terpakai"],
  ["burned", "terpakai"],
]);

/**
 * The status for the backend's word. Without a word, the voucher is usable. An unknown word counts
 * as expired.
 */
export function readVoucherStatus(word: unknown): VoucherStatus {
  return STATUS_OF_WORD.get(readText(word ?? "available").toLowerCase()) ?? "kadaluwarsa";
}

/** The status that a stored voucher has at the local time `now`. */
export function voucherStatusAt(now: string, row: JsonRecord): VoucherStatus {
  const status = readVoucherStatus(row.status);
  if (status !== "tersedia") return status;
  if (readCount(row.amount) === 0 || readWhole(row.quota) <= 0) return "terpakai";
  const validFrom = readText(row.validFrom).trim();
  const validTo = readText(row.validTo).trim();
  if (validFrom > now) return "belum_berlaku";
  return validTo !== "" && validTo < now ? "kadaluwarsa" : status;
}
