import { type JsonRecord, readCount, readText, readWhole } from "../../base/reading";

/**
 * The statuses of a voucher: usable, locked for a sale in progress, used up, expired, not valid
 * yet.
 */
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
 * The status that a word of the backend stands for. If the word is missing, the voucher is usable.
 * An unknown or empty word counts as expired.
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
