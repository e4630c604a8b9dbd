import { ApiPath } from "../../backend/api/apiPath";
import { pullList } from "../../backend/api/pullList";
import { initDb, query } from "../../base/db/database";
import type { Lang } from "../../base/i18n/language";
import { tCur } from "../../base/i18n/lookup";
import { firstTextOrNumber, type JsonRecord, readCount, readText } from "../../base/reading";
import { dbNowLocal, fmtDateInTz } from "../../base/time/format";
import { parseStoredTime } from "../../base/time/zone";
import { readVoucherStatus, type VoucherStatus, voucherStatusAt } from "./voucherStatus";

export type VoucherEntry = {
  id: string;
  /** The code in capitals. */
  kode: string;
  nama: string;
  /** The name of this kind of voucher on a bill. */
  jenis: string;
  nilai: number;
  minBelanja: number;
  /** The last day on which it can be used, as it is shown; empty if it has no end. */
  berlakuHingga: string;
  status: VoucherStatus;
};

/** The ids of vouchers that this device has claimed for a guest begin with this text. */
export const CLAIMED_ID_PREFIX = "VON-";

/** The vouchers that are stored on this device. */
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
 * Fetches the merchant's vouchers from the backend. Returns null if there is no usable answer or no
 * voucher in it. If only a part of the list could be fetched, the rest comes from `stored`. Never
 * rejects.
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

/**
 * Adds to the merchant's list the vouchers that this device has claimed and that aren't used yet.
 * The backend doesn't list them.
 */
export function withClaimedVouchers(
  pulled: readonly VoucherEntry[],
  stored: readonly VoucherEntry[],
): VoucherEntry[] {
  const isMissing = ({ id, kode, status }: VoucherEntry) =>
    id.startsWith(CLAIMED_ID_PREFIX) &&
    status === "tersedia" &&
    !pulled.some((each) => each.kode === kode);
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
      berlakuHingga: formatLastDay(readText(row.validTo).trim(), lang),
      status: statusOf(row),
    };
  });
}

function formatLastDay(validTo: string, lang: Lang): string {
  if (validTo === "") return "";
  // Some JavaScript engines can't read a time with a blank before it.
  const end = new Date(parseStoredTime(validTo.replace(" ", "T")));
  return Number.isNaN(end.getTime()) ? validTo.slice(0, 10) : fmtDateInTz(end, lang);
}

/**
 * The vouchers with this status whose code or name contains the text. "semua" stands for any
 * status.
 */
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
