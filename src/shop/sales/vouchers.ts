/** Checks and stores the codes that a sale uses: vouchers with a quota, and promotions. */

import { recordRowChange } from "../../backend/outbox/rowChanges";
import { getDb, initDb, type Statements } from "../../base/db/database";
import { insertRecords } from "../../base/db/insertRecords";
import { type JsonRecord, readCount, readText, readWhole } from "../../base/reading";
import { deleteEarlyBurn } from "../vouchers/earlyBurns";
import { isValidNow } from "../vouchers/localVoucherCheck";
import { readPromotionTerms } from "../vouchers/promotionTerms";
import { newRowId } from "./ids";
import type { SaleInput, SalePaymentEntry } from "./saleInput";
import { usedVoucherCode, voucherAmountOf } from "./usedVoucher";

type CodeCheck = { ok: boolean; amount: number };

const REFUSED: CodeCheck = { ok: false, amount: 0 };

/**
 * Whether a code may be used. `amount`: the most that the voucher or promotion can take off a bill;
 * 0 if the code is refused. `spend`: the price of the dishes before discounts. Never rejects: if
 * the database can't be read, the code is accepted with an `amount` of 0, so that the guest doesn't
 * have to wait. Within a transaction, pass its handle. Otherwise two simultaneous sales could both
 * use a voucher that is left only once.
 */
export async function assertVoucherUsable(
  code: string,
  spend: number,
  on: Statements = getDb(),
): Promise<CodeCheck> {
  const wanted = code.trim();
  if (wanted === "") return REFUSED;
  try {
    await initDb();
    const voucher = await on.queryFirst<JsonRecord>(
      `SELECT amount, quota, validFrom, validTo, status
       FROM ms_voucher WHERE voucherCode = ? COLLATE NOCASE`,
      [wanted],
    );
    // A voucher that can't be used isn't replaced by a promotion with the same code.
    if (voucher) return checkVoucher(voucher);
    const promotion = await on.queryFirst<JsonRecord>(
      `SELECT promoType, value, maxAmount, minSpend, validFrom, validTo, flagActive
       FROM ms_promotion WHERE promoCode = ? COLLATE NOCASE`,
      [wanted],
    );
    return promotion ? checkPromotion(promotion, readCount(spend)) : REFUSED;
  } catch {
    return { ok: true, amount: 0 };
  }
}

function checkVoucher(row: JsonRecord): CodeCheck {
  const isAvailable = readText(row.status).toLowerCase() === "available";
  const isLeft = readWhole(row.quota) > 0;
  return isAvailable && isLeft && isValidNow(row) ? toCodeCheck(readCount(row.amount)) : REFUSED;
}

function checkPromotion(row: JsonRecord, spend: number): CodeCheck {
  const { type, value, cap, minSpend } = readPromotionTerms(row);
  if (readWhole(row.flagActive) !== 1 || !isValidNow(row) || spend < minSpend) return REFUSED;
  return toCodeCheck(type === "percent" ? cap : value);
}

const toCodeCheck = (amount: number): CodeCheck => (amount > 0 ? { ok: true, amount } : REFUSED);

/** A code that a sale has used or tried to use. A refused code is stored with an amount of 0. */
export type VoucherUse = CodeCheck & {
  code: string;
  /** The voucher was used up for this bill before the payment. */
  wasBurned?: boolean;
};

/**
 * Checks the voucher on the bill itself; null if there is none. Its amount is part of the bill
 * already, so this only decides whether the voucher counts as used. A voucher that was used up
 * before the payment isn't checked again. Its earlier use is deleted, because `storeVoucherUses`
 * stores one for the sale.
 */
export async function checkBillVoucher(
  sale: Omit<SaleInput, "method">,
  spend: number,
  tx: Statements,
): Promise<VoucherUse | null> {
  const { voucherCode: code } = sale;
  if (!code) return null;
  if (!usedVoucherCode(sale)) return { ...REFUSED, code };
  const wasBurned = await deleteEarlyBurn(code, tx);
  const ok = wasBurned || (await assertVoucherUsable(code, spend, tx)).ok;
  return { code, ok, amount: ok ? voucherAmountOf(sale) : 0, wasBurned };
}

/**
 * Checks the vouchers that guests have paid with, each code once. Usable ones come first. Leaves
 * out `billCode`, the voucher on the bill itself, so that it doesn't count twice.
 */
export async function checkPaymentVouchers(
  payments: readonly SalePaymentEntry[],
  billCode: string | null | undefined,
  spend: number,
  tx: Statements,
): Promise<VoucherUse[]> {
  const codes = new Map<string, string>();
  for (const { voucherCode } of payments) {
    const code = voucherCode?.trim() ?? "";
    if (code && !codes.has(code.toUpperCase())) codes.set(code.toUpperCase(), code);
  }
  codes.delete(billCode?.trim().toUpperCase() ?? "");
  const uses: VoucherUse[] = [];
  for (const code of codes.values()) {
    uses.push({ code, ...(await assertVoucherUsable(code, spend, tx)) });
  }
  return uses.sort((a, b) => Number(b.ok) - Number(a.ok));
}

/** Whether the voucher of a payment was refused. */
export function isVoucherRefused(voucherCode: string, uses: readonly VoucherUse[]): boolean {
  const code = voucherCode.trim().toUpperCase();
  return uses.some((use) => !use.ok && use.code.toUpperCase() === code);
}

/**
 * Stores for each code whether the sale has used it or it was refused, and lowers the quota of the
 * used vouchers.
 */
export async function storeVoucherUses(
  uses: readonly VoucherUse[],
  { salesNum, clientId }: { salesNum: string; clientId: string | null },
  tx: Statements,
): Promise<void> {
  const records = uses.map(({ code, ok, amount }) => ({
    id: newRowId(),
    salesNum,
    client_id: clientId,
    voucherCode: code,
    voucherAmount: amount,
    status: ok ? "burn" : "rejected",
  }));
  await insertRecords(tx, "tr_salesvoucherusage", records);
  for (const { ok, code } of uses) if (ok) await lowerQuota(code, tx);
}

/**
 * Lowers a voucher's quota by one, and marks the voucher as used if none is left. A promotion has
 * no quota and stays as it is.
 */
async function lowerQuota(code: string, tx: Statements): Promise<void> {
  const wanted = code.trim();
  recordRowChange("ms_voucher", wanted.toUpperCase());
  await tx.run(
    `UPDATE ms_voucher SET quota = quota - 1, syncDate = NULL
     WHERE voucherCode = ? COLLATE NOCASE AND quota > 0`,
    [wanted],
  );
  await tx.run(
    `UPDATE ms_voucher SET status = 'used', syncDate = NULL
     WHERE voucherCode = ? COLLATE NOCASE AND quota <= 0
       AND LOWER(COALESCE(status, '')) IN ('', 'available')`,
    [wanted],
  );
}
