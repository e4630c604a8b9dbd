import { initDb, query } from "../../base/db/database";
import { rp } from "../../base/money/format";
import { type JsonRecord, readText } from "../../base/reading";
import { isInForce } from "../vouchers/localVoucherCheck";
import { rateOf, readPromotionTerms } from "../vouchers/promotionTerms";

/** A promotion as guests read it on a screen. */
export type ShownPromotion = { code: string; name: string };

const MAX_SLIDES = 6;

/** Those in force, by their code. Rejects when the database can't tell. */
export async function loadPromotionSlides(): Promise<ShownPromotion[]> {
  return (await loadInForce("promoCode"))
    .slice(0, MAX_SLIDES)
    .filter(({ promoCode, promoName }) => readText(promoName ?? promoCode).trim() !== "")
    .map(({ promoCode, promoName }) => ({ code: readText(promoCode), name: readText(promoName) }));
}

/** The first one in force, with what it takes off: "NGOPI25 · Ngopi Hemat (25%)". */
export async function loadFirstPromotion(): Promise<string> {
  const [first] = await loadInForce("rowid");
  const code = readText(first?.promoCode).trim();
  if (!first || code === "") return "";
  const terms = readPromotionTerms(first);
  const worth = terms.type === "percent" ? `${rateOf(terms)}%` : rp(terms.value);
  return `${code} · ${readText(first.promoName).trim() || code} (${worth})`;
}

async function loadInForce(order: "promoCode" | "rowid"): Promise<JsonRecord[]> {
  await initDb();
  const rows = await query<JsonRecord>(
    `SELECT * FROM ms_promotion WHERE flagActive = 1 ORDER BY ${order}`,
  );
  return rows.filter(isInForce);
}
