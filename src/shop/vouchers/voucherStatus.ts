import { type JsonRecord, readCount, readText, readWhole } from "../../base/reading";

/** Usable, locked for the sale that is being made, used up, expired, and not valid yet. */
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

/** What the backend says of a voucher. Without a word it can be used; an unknown one ends it. */
export function readVoucherStatus(word: unknown): VoucherStatus {
  return STATUS_OF_WORD.get(readText(word ?? "available").toLowerCase()) ?? "kadaluwarsa";
}

/** How a stored voucher stands at a local time. */
export function voucherStatusAt(now: string, row: JsonRecord): VoucherStatus {
  const status = readVoucherStatus(row.status);
  if (status !== "tersedia") return status;
  if (readCount(row.amount) === 0 || readWhole(row.quota) <= 0) return "terpakai";
  const validFrom = readText(row.validFrom).trim();
  const validTo = readText(row.validTo).trim();
  if (validFrom > now) return "belum_berlaku";
  return validTo !== "" && validTo < now ? "kadaluwarsa" : status;
}
