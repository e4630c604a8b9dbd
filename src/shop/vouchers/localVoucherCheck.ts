import { initDb, queryFirst } from "../../base/db/database";
import { type JsonRecord, readCount, readText, readWhole } from "../../base/reading";
import { dbNowLocal } from "../../base/time/format";
import { promotionDiscount, promotionRate, readPromotionTerms } from "./promotionTerms";

export type VoucherCheck = {
  ok: boolean;
  amount: number;
  /**
   * The total that the bill must reach. Also set if the voucher was refused because the bill is too
   * low.
   */
  minSpend: number;
  fromDummy: boolean;
  /** The kind of voucher: "Ongkir" if it takes off the delivery fee. May be empty. */
  kind: string;
  /** The percentage, if the voucher takes off a percentage. */
  rate?: number;
  /** The most that the voucher takes off. */
  maxAmount?: number;
};

/**
 * Checks a code with the vouchers and promotions that are stored on this device. Refuses every code
 * if `grandTotal` isn't above 0, or if the database can't be read. Never rejects.
 */
export async function checkVoucherLocally(code: string, grandTotal: number): Promise<VoucherCheck> {
  const wanted = code.trim().toUpperCase();
  if (wanted === "" || !(grandTotal > 0)) return refused();
  try {
    const { voucher, promotion } = await findVoucherOrPromotion(wanted);
    if (voucher) return checkVoucher(wanted, voucher);
    return promotion ? checkPromotion(wanted, promotion, grandTotal) : refused();
  } catch {
    return refused();
  }
}

/**
 * Finds the voucher with this code, or else the promotion. `code` must be in capitals. A voucher
 * that can't be used isn't replaced by a promotion with the same code.
 */
export async function findVoucherOrPromotion(
  code: string,
): Promise<{ voucher?: JsonRecord; promotion?: JsonRecord }> {
  await initDb();
  const voucher = await queryFirst<JsonRecord>(
    `SELECT amount, quota, validFrom, validTo, status
     FROM ms_voucher WHERE UPPER(voucherCode) = ?`,
    [code],
  );
  if (voucher) return { voucher };
  const promotion = await queryFirst<JsonRecord>(
    `SELECT promoType, value, maxAmount, minSpend, validFrom, validTo, flagActive
     FROM ms_promotion WHERE UPPER(promoCode) = ?`,
    [code],
  );
  return promotion ? { promotion } : {};
}

/**
 * Whether a voucher takes off the delivery fee, judged by its code or by its kind as the backend
 * sends it. For a voucher on a bill, use `isOngkirVoucher`.
 */
export function hasOngkirWord(kind: string, code: string): boolean {
  return /ongkir/i.test(kind) || code.toUpperCase().includes("ONGKIR");
}

function checkVoucher(code: string, row: JsonRecord): VoucherCheck {
  const amount = voucherWorth(row);
  return amount > 0 ? accepted(amount, 0, hasOngkirWord("", code)) : refused();
}

/** The value of a voucher that can be used now; 0 for any other. */
export function voucherWorth(voucher: JsonRecord): number {
  const isAvailable = readText(voucher.status).toLowerCase() === "available";
  const isUsable = isAvailable && readWhole(voucher.quota) > 0 && isValidNow(voucher);
  return isUsable ? readCount(voucher.amount) : 0;
}

export function isPromotionRunning(promotion: JsonRecord): boolean {
  return readWhole(promotion.flagActive) === 1 && isValidNow(promotion);
}

function checkPromotion(code: string, row: JsonRecord, grandTotal: number): VoucherCheck {
  if (!isPromotionRunning(row)) return refused();
  const terms = readPromotionTerms(row);
  const { type, value, cap, minSpend } = terms;
  if (readWhole(grandTotal) < minSpend) return { ...refused(), minSpend };
  const amount = promotionDiscount(terms, grandTotal);
  if (amount === 0) return refused();
  const maxAmount = cap || (type === "ongkir" ? value : 0);
  return {
    ...accepted(amount, minSpend, hasOngkirWord(type, code)),
    ...(type === "percent" && { rate: promotionRate(terms) }),
    ...(maxAmount > 0 && { maxAmount }),
  };
}

export function isValidNow({ validFrom, validTo }: JsonRecord): boolean {
  const now = dbNowLocal();
  return !(validFrom && now < readText(validFrom)) && !(validTo && now > readText(validTo));
}

function accepted(amount: number, minSpend: number, forDelivery: boolean): VoucherCheck {
  return { ok: true, amount, minSpend, fromDummy: false, kind: forDelivery ? "Ongkir" : "" };
}

function refused(): VoucherCheck {
  return { ok: false, amount: 0, minSpend: 0, fromDummy: false, kind: "" };
}
