import { ApiPath } from "../../backend/api/apiPath";
import { pullList } from "../../backend/api/pullList";
import { initDb, query } from "../../base/db/database";
import type { Lang } from "../../base/i18n/language";
import { tCur } from "../../base/i18n/lookup";
import { firstTextOrNumber, type JsonRecord, readCount, readText } from "../../base/reading";
import { dbNowLocal, fmtDateInTz } from "../../base/time/format";
import { instantOf } from "../../base/time/zone";
import { readVoucherStatus, type VoucherStatus, voucherStatusAt } from "./voucherStatus";

export type VoucherEntry = {
  id: string;
  /** In capitals. */
  kode: string;
  nama: string;
  /** What it is called on a bill. */
  jenis: string;
  nilai: number;
  minBelanja: number;
  /** As it is shown; empty for one without an end. */
  berlakuHingga: string;
  status: VoucherStatus;
};

/** With it begin the ids of vouchers that were claimed for a guest here. */
export const CLAIMED = "VON-";

/** The vouchers that the device has stored. */
export async function loadVouchersFromSqlite(lang: Lang): Promise<VoucherEntry[]> {
  await initDb();
  const rows = await query<JsonRecord>(
    `SELECT id, voucherCode AS code, voucherName AS name, amount, quota, validFrom, validTo, status
     FROM ms_voucher ORDER BY validTo`,
  );
  const now = dbNowLocal();
  return toEntries(rows, lang, (row) => voucherStatusAt(now, row));
}

/**
 * The merchant's list as the backend has it now; null without a list that counts. What couldn't be had of it stays
 * as it is stored. Never fails.
 */
export async function fetchVouchers(
  lang: Lang,
  stored: readonly VoucherEntry[] = [],
): Promise<VoucherEntry[] | null> {
  const keys = ["voucherId", "id", "code"];
  const list = await pullList({ path: ApiPath.pullVoucher, keys });
  const entries = toEntries(list?.rows ?? [], lang, ({ status }) => readVoucherStatus(status));
  if (!list || entries.length === 0) return null;
  const ids = new Set(entries.map(({ id }) => id));
  return list.isWhole ? entries : [...entries, ...stored.filter(({ id }) => !ids.has(id))];
}

/** The merchant's list, and what was claimed here and not used yet: he doesn't know of it. */
export function withClaimed(
  pulled: readonly VoucherEntry[],
  stored: readonly VoucherEntry[],
): VoucherEntry[] {
  const isMissing = ({ id, kode, status }: VoucherEntry) =>
    id.startsWith(CLAIMED) && status === "tersedia" && !pulled.some((each) => each.kode === kode);
  return [...stored.filter(isMissing), ...pulled];
}

function toEntries(
  rows: readonly JsonRecord[],
  lang: Lang,
  statusOf: (row: JsonRecord) => VoucherStatus,
): VoucherEntry[] {
  const jenis = tCur("vou_kind_discount", lang);
  return rows.flatMap((row, index) => {
    const kode = readText(row.code).trim().toUpperCase();
    if (kode === "") return [];
    return {
      id: firstTextOrNumber([row], ["voucherId", "id"]) || `V${index + 1}`,
      kode,
      jenis,
      nama: readText(row.name).trim() || kode,
      nilai: readCount(row.amount),
      minBelanja: 0,
      berlakuHingga: endOf(readText(row.validTo).trim(), lang),
      status: statusOf(row),
    };
  });
}

function endOf(validTo: string, lang: Lang): string {
  if (validTo === "") return "";
  // With a blank between date and time, not every engine can read it.
  const end = new Date(instantOf(validTo.replace(" ", "T")));
  return Number.isNaN(end.getTime()) ? validTo.slice(0, 10) : fmtDateInTz(end, lang);
}

/** Those of one status, or of all, whose code or name has the text in it. */
export function filterVouchers(
  entries: readonly VoucherEntry[],
  status: VoucherStatus | "semua",
  text: string,
): VoucherEntry[] {
  const wanted = text.trim().toUpperCase();
  return entries.filter(
    (entry) =>
      (status === "semua" || entry.status === status) &&
      (entry.kode.includes(wanted) || entry.nama.toUpperCase().includes(wanted)),
  );
}
