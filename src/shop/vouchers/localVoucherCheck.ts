import { initDb, queryFirst } from "../../base/db/database";
import { type JsonRecord, readText, readWhole } from "../../base/reading";
import { dbNowLocal } from "../../base/time/format";
import { discountOf, rateOf, readPromotionTerms } from "./promotionTerms";

export type VoucherCheck = {
  ok: boolean;
  amount: number;
  /** What the bill has to reach; also given when it is too low. */
  minSpend: number;
  fromDummy: boolean;
  /** "Ongkir": off the delivery fee. */
  kind: string;
  /** A percentage, for a voucher that is worth one. */
  rate?: number;
  /** The most that it takes off. */
  maxAmount?: number;
};

/** Whether a code can be used, as far as this device knows. */
export async function checkVoucherLocally(code: string, grandTotal: number): Promise<VoucherCheck> {
  const wanted = code.trim().toUpperCase();
  if (wanted === "" || !(grandTotal > 0)) return refused();
  try {
    await initDb();
    const voucher = await queryFirst<JsonRecord>(
      `SELECT amount, quota, validFrom, validTo, status
       FROM ms_voucher WHERE UPPER(voucherCode) = ?`,
      [wanted],
    );
    // One that can't be used is not replaced by a promotion of the same code.
    if (voucher) return checkVoucher(wanted, voucher);
    const promotion = await queryFirst<JsonRecord>(
      `SELECT promoType, value, maxAmount, minSpend, validFrom, validTo, flagActive
       FROM ms_promotion WHERE UPPER(promoCode) = ?`,
      [wanted],
    );
    return promotion ? checkPromotion(wanted, promotion, grandTotal) : refused();
  } catch {
    return refused();
  }
}

export function isForDelivery(kind: string, code: string): boolean {
  return /ongkir/i.test(kind) || code.toUpperCase().includes("ONGKIR");
}

function checkVoucher(code: string, row: JsonRecord): VoucherCheck {
  const amount = readWhole(row.amount);
  const isAvailable = readText(row.status).toLowerCase() === "available";
  if (!isAvailable || readWhole(row.quota) <= 0 || amount <= 0 || !isInForce(row)) return refused();
  return accepted(amount, 0, isForDelivery("", code));
}

function checkPromotion(code: string, row: JsonRecord, grandTotal: number): VoucherCheck {
  if (readWhole(row.flagActive) !== 1 || !isInForce(row)) return refused();
  const terms = readPromotionTerms(row);
  const { type, value, cap, minSpend } = terms;
  if (readWhole(grandTotal) < minSpend) return { ...refused(), minSpend };
  const amount = discountOf(terms, grandTotal);
  if (amount === 0) return refused();
  const maxAmount = cap || (type === "ongkir" ? value : 0);
  return {
    ...accepted(amount, minSpend, isForDelivery(type, code)),
    ...(type === "percent" && { rate: rateOf(terms) }),
    ...(maxAmount > 0 && { maxAmount }),
  };
}

export function isInForce({ validFrom, validTo }: JsonRecord): boolean {
  const now = dbNowLocal();
  return !(validFrom && now < readText(validFrom)) && !(validTo && now > readText(validTo));
}

function accepted(amount: number, minSpend: number, forDelivery: boolean): VoucherCheck {
  return { ok: true, amount, minSpend, fromDummy: false, kind: forDelivery ? "Ongkir" : "" };
}

function refused(): VoucherCheck {
  return { ok: false, amount: 0, minSpend: 0, fromDummy: false, kind: "" };
}
