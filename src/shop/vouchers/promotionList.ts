import { ApiPath } from "../../backend/api/apiPath";
import { requestFromBackendOrExamples } from "../../backend/api/classifyAnswer";
import { pullList } from "../../backend/api/pullList";
import { initDb, query } from "../../base/db/database";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { getLang } from "../../base/i18n/language";
import { tr } from "../../base/i18n/lookup";
import { rp } from "../../base/money/format";
import { type JsonRecord, readCount, readText, readWhole } from "../../base/reading";
import { fmtDayMonthYear } from "../../base/time/format";
import { parseStoredTime } from "../../base/time/zone";
import { isValidNow } from "./localVoucherCheck";
import {
  maxDiscountOfPromotion,
  promotionKind,
  promotionRate,
  readPromotionTerms,
} from "./promotionTerms";

/** A voucher or promotion that can be put on a bill. */
export type PromoItem = {
  /** The code in capitals. */
  code: string;
  name: string;
  desc: string;
  /** The most that it takes off. */
  amount: number;
  /** The least that the dishes of the bill must cost. */
  minBelanja: number;
  /** The last day on which it can be used, as it is shown; "-" if it has no end. */
  sampai: string;
  tag: string;
  /** In percent. */
  rate?: number;
  maxAmount?: number;
};

export type PromotionList = {
  /**
   * Where the list comes from: this device ("sqlite") or the backend ("api"). "fallback": the list
   * is empty, because this device has none and the backend gave no usable answer.
   */
  source: "sqlite" | "api" | "fallback";
  items: readonly PromoItem[];
};

/**
 * Loads the vouchers and promotions on this device that are valid now and not used up. If there are
 * none, it fetches the list from the backend.
 */
export async function loadPromotions(): Promise<PromotionList> {
  const storedItems = await loadFromSqlite();
  if (storedItems.length > 0) return { source: "sqlite", items: storedItems };
  const items = await loadFromApi();
  return items ? { source: "api", items } : { source: "fallback", items: [] };
}

export async function loadFromSqlite(): Promise<PromoItem[]> {
  const [vouchers, promotions] = await Promise.all([
    readRows(`SELECT voucherCode AS code, voucherName AS name, amount, quota, validFrom, validTo, status
      FROM ms_voucher ORDER BY rowid`),
    readRows(`SELECT promoCode AS code, promoName AS name, promoType, value, maxAmount, minSpend,
      validFrom, validTo FROM ms_promotion WHERE flagActive = 1 ORDER BY rowid`),
  ]);
  const items = new Map<string, PromoItem>();
  const usable = vouchers.filter((row) => !isUsedUp(row) && isValidNow(row));
  for (const row of usable) addIfNew(items, toVoucher(row));
  for (const row of promotions.filter(isValidNow)) addIfNew(items, toPromotion(row));
  return [...items.values()];
}

/**
 * Fetches vouchers and promotions from the backend; null if it returns neither list. Their dates
 * aren't checked here: the backend does that when a code is used.
 */
export async function loadFromApi(): Promise<PromoItem[] | null> {
  const [promotions, vouchers] = await Promise.all([
    pullRows(ApiPath.pullPromotion, "promoId"),
    pullRows(ApiPath.pullVoucher, "voucherId"),
  ]);
  if (!promotions && !vouchers) return null;
  const items = new Map<string, PromoItem>();
  for (const row of promotions ?? []) {
    const isActive = readWhole(row.flagActive ?? 1) === 1;
    if (isActive) addIfNew(items, toPromotion({ ...row, promoType: row.promoType ?? row.type }));
  }
  for (const row of vouchers ?? []) {
    const voucher = toVoucher(row, items.get(codeOf(row)));
    if (isUsedOrExpired(row)) items.delete(voucher.code);
    else if (voucher.code && voucher.amount > 0) items.set(voucher.code, voucher);
  }
  return [...items.values()];
}

async function readRows(sql: string): Promise<JsonRecord[]> {
  try {
    await initDb();
    return await query<JsonRecord>(sql);
  } catch {
    return [];
  }
}

async function pullRows(path: string, id: string): Promise<readonly JsonRecord[] | null> {
  const list = await pullList({ path, keys: [id, "code"], ask: requestFromBackendOrExamples });
  return list?.rows ?? null;
}

function addIfNew(items: Map<string, PromoItem>, item: PromoItem): void {
  if (item.code && item.amount > 0 && !items.has(item.code)) items.set(item.code, item);
}

function isUsedOrExpired({ status }: JsonRecord): boolean {
  return ["used", "burned", "expired"].includes(readText(status).toLowerCase());
}

function isUsedUp(row: JsonRecord): boolean {
  return isUsedOrExpired(row) || (row.quota !== null && readWhole(row.quota) <= 0);
}

const codeOf = ({ code }: JsonRecord) => readText(code).trim().toUpperCase();

/**
 * Turns a row into a voucher for the list. `promotion` has the same code: some values that the row
 * lacks come from it.
 */
function toVoucher(row: JsonRecord, promotion?: PromoItem): PromoItem {
  const code = codeOf(row);
  const name = readText(row.name).trim() || promotion?.name || code;
  const tag = tagFor(code);
  return {
    code,
    name,
    desc: name,
    amount: readCount(row.amount),
    minBelanja: promotion?.minBelanja ?? 0,
    sampai: fmtTgl(readText(row.validTo)) || promotion?.sampai || "-",
    tag: tag === "Ongkir" ? tag : (promotion?.tag ?? tag),
  };
}

function toPromotion(row: JsonRecord): PromoItem {
  const code = codeOf(row);
  const name = readText(row.name).trim() || code;
  const terms = readPromotionTerms(row);
  const { type, value, cap, minSpend } = terms;
  const item = {
    code,
    name,
    desc: name,
    amount: maxDiscountOfPromotion(terms),
    minBelanja: minSpend,
    sampai: fmtTgl(readText(row.validTo)) || "-",
    tag: promotionKind(terms),
  };
  if (type !== "percent") return item;
  const desc = fillPlaceholders(tr("promoCap"), { v: value, m: rp(cap), n: name });
  return { ...item, desc, rate: promotionRate(terms), maxAmount: cap };
}

function tagFor(code: string): string {
  if (/ONGKIR|KIRIM/.test(code)) return "Ongkir";
  return code.startsWith("VUNA") ? "Member" : "Voucher";
}

/** Shows a stored local time as a day, in the user's language. */
export function fmtTgl(text: string): string {
  const stored = text.trim();
  // JavaScript would read a day without a time as a day in UTC.
  const day = new Date(
    parseStoredTime(stored.length === 10 ? `${stored}T00:00` : stored.replace(" ", "T")),
  );
  return Number.isNaN(day.getTime()) ? stored.slice(0, 10) : fmtDayMonthYear(day, getLang());
}
