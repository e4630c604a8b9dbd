import { ApiPath } from "../../backend/api/apiPath";
import { pullList } from "../../backend/api/pullList";
import { askMerchantOrExamples } from "../../backend/api/verdict";
import { initDb, query } from "../../base/db/database";
import { fill } from "../../base/i18n/fill";
import { getLang } from "../../base/i18n/language";
import { tr } from "../../base/i18n/lookup";
import { rp } from "../../base/money/format";
import { type JsonRecord, readCount, readText, readWhole } from "../../base/reading";
import { fmtDayMonthYear } from "../../base/time/format";
import { instantOf } from "../../base/time/zone";
import { isInForce } from "./localVoucherCheck";
import { kindOf, rateOf, readPromotionTerms, worthOfPromotion } from "./promotionTerms";

/** A voucher or promotion that can be put on a bill. */
export type PromoItem = {
  /** In capitals. */
  code: string;
  name: string;
  desc: string;
  /** What it takes off at most. */
  amount: number;
  /** What the bill has to reach. */
  minBelanja: number;
  /** The last day, as people read it; "-" without one. */
  sampai: string;
  tag: string;
  /** Percent. */
  rate?: number;
  maxAmount?: number;
};

export type PromotionList = {
  /** "fallback": nobody knows any. */
  source: "sqlite" | "api" | "fallback";
  items: readonly PromoItem[];
};

/** What this device knows, or else what the backend does. */
export async function loadPromotions(): Promise<PromotionList> {
  const known = await loadFromSqlite();
  if (known.length > 0) return { source: "sqlite", items: known };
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
  const usable = vouchers.filter((row) => !isUsedUp(row) && isInForce(row));
  for (const row of usable) addNew(items, toVoucher(row));
  for (const row of promotions.filter(isInForce)) addNew(items, toPromotion(row));
  return [...items.values()];
}

/** null without an answer. Their dates aren't judged here: the backend does that when one of them is used. */
export async function loadFromApi(): Promise<PromoItem[] | null> {
  const [promotions, vouchers] = await Promise.all([
    pullRows(ApiPath.pullPromotion, "promoId"),
    pullRows(ApiPath.pullVoucher, "voucherId"),
  ]);
  if (!promotions && !vouchers) return null;
  const items = new Map<string, PromoItem>();
  for (const row of promotions ?? []) {
    const isActive = readWhole(row.flagActive ?? 1) === 1;
    if (isActive) addNew(items, toPromotion({ ...row, promoType: row.promoType ?? row.type }));
  }
  for (const row of vouchers ?? []) {
    const voucher = toVoucher(row, items.get(codeOf(row)));
    if (isGone(row)) items.delete(voucher.code);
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
  const list = await pullList({ path, keys: [id, "code"], ask: askMerchantOrExamples });
  return list?.rows ?? null;
}

function addNew(items: Map<string, PromoItem>, item: PromoItem): void {
  if (item.code && item.amount > 0 && !items.has(item.code)) items.set(item.code, item);
}

function isGone({ status }: JsonRecord): boolean {
  return ["used", "burned", "expired"].includes(readText(status).toLowerCase());
}

function isUsedUp(row: JsonRecord): boolean {
  return isGone(row) || (row.quota !== null && readWhole(row.quota) <= 0);
}

const codeOf = ({ code }: JsonRecord) => readText(code).trim().toUpperCase();

/** What a voucher doesn't tell is taken from the promotion with its code. */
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
    amount: worthOfPromotion(terms),
    minBelanja: minSpend,
    sampai: fmtTgl(readText(row.validTo)) || "-",
    tag: kindOf(terms),
  };
  if (type !== "percent") return item;
  const desc = fill(tr("promoCap"), { v: value, m: rp(cap), n: name });
  return { ...item, desc, rate: rateOf(terms), maxAmount: cap };
}

function tagFor(code: string): string {
  if (/ONGKIR|KIRIM/.test(code)) return "Ongkir";
  return code.startsWith("VUNA") ? "Member" : "Voucher";
}

/** A stored local time as a day. */
export function fmtTgl(text: string): string {
  const stored = text.trim();
  // A day alone would be read as one in Greenwich.
  const day = new Date(
    instantOf(stored.length === 10 ? `${stored}T00:00` : stored.replace(" ", "T")),
  );
  return Number.isNaN(day.getTime()) ? stored.slice(0, 10) : fmtDayMonthYear(day, getLang());
}
