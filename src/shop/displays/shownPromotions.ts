import { initDb, query } from "../../base/db/database";
import { rp } from "../../base/money/format";
import { type JsonRecord, readText } from "../../base/reading";
import { isValidNow } from "../vouchers/localVoucherCheck";
import { promotionRate, readPromotionTerms } from "../vouchers/promotionTerms";

/** A promotion as screens show it to guests. */
export type ShownPromotion = { code: string; name: string };

const MAX_SLIDES = 6;

/** Loads up to six valid promotions, sorted by their code. Rejects if the database fails. */
export async function loadPromotionSlides(): Promise<ShownPromotion[]> {
  return (await loadValidPromotions("promoCode"))
    .slice(0, MAX_SLIDES)
    .filter(({ promoCode, promoName }) => readText(promoName ?? promoCode).trim() !== "")
    .map(({ promoCode, promoName }) => ({ code: readText(promoCode), name: readText(promoName) }));
}

/**
 * The first valid promotion with its discount: "NGOPI25 · Ngopi Hemat (25%)". Empty if there is
 * none.
 */
export async function loadFirstPromotionText(): Promise<string> {
  const [first] = await loadValidPromotions("rowid");
  const code = readText(first?.promoCode).trim();
  if (!first || code === "") return "";
  const terms = readPromotionTerms(first);
  const discount = terms.type === "percent" ? `${promotionRate(terms)}%` : rp(terms.value);
  return `${code} · ${readText(first.promoName).trim() || code} (${discount})`;
}

async function loadValidPromotions(order: "promoCode" | "rowid"): Promise<JsonRecord[]> {
  await initDb();
  const rows = await query<JsonRecord>(
    `SELECT * FROM ms_promotion WHERE flagActive = 1 ORDER BY ${order}`,
  );
  return rows.filter(isValidNow);
}
