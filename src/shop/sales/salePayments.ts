import type { Statements } from "../../base/db/database";
import { insertRecords } from "../../base/db/insertRecords";
import { readWhole } from "../../base/reading";
import { roundHalfUp } from "../../base/rounding";
import { findOpenShiftId } from "../drawer/shiftLog";
import type { MethodAmount } from "./backendMethod";
import { newRowId } from "./ids";
import type { SalePaymentEntry } from "./saleInput";
import { isSplitMethod, readSplitPayments } from "./splitPayments";
import { isVoucherRefused, type VoucherUse } from "./vouchers";

/**
 * Stored as the `shiftId` of a refund that another till has made. Its cash didn't come from this
 * till's drawer.
 */
export const OTHER_TILL_SHIFT_ID = "-";

type SaleOfPayments = { salesNum: string; clientId: string | null; at: string };

/** `cash`: what guests handed over for all payments together. `change`: what they got back. */
type Handover = { cash: number; change: number };

/**
 * Stores the payments of a sale. With `handover`, the last payment is stored with the change, and
 * with the amount that was handed over for it.
 */
export async function insertPayments(
  payments: readonly SalePaymentEntry[],
  { salesNum, clientId, at }: SaleOfPayments,
  vouchers: readonly VoucherUse[],
  tx: Statements,
  handover?: Handover,
): Promise<void> {
  const shiftId = await findOpenShiftId(tx);
  let before = 0;
  const records = payments.map((payment, index) => {
    const amount = roundHalfUp(payment.amount);
    const closing = index === payments.length - 1 ? handover : undefined;
    const record = {
      id: newRowId(),
      salesNum,
      client_id: clientId,
      paymentMethod: payment.method,
      amount,
      tendered: closing ? Math.max(0, roundHalfUp(closing.cash - before)) : amount,
      changeAmount: closing ? roundHalfUp(closing.change) : 0,
      refNo: refNoOf(payment, vouchers),
      shiftId,
      createdAt: at,
    };
    before += amount;
    return record;
  });
  await insertRecords(tx, "tr_salespayment", records);
}

function refNoOf(
  { approvalCode, voucherCode }: SalePaymentEntry,
  vouchers: readonly VoucherUse[],
): string | null {
  if (approvalCode) return approvalCode;
  const code = voucherCode?.trim();
  return code && !isVoucherRefused(code, vouchers) ? code : null;
}

/**
 * Lists the payments of a sale, the oldest first. A refund has a negative amount and the method
 * "Refund". But if the sale's payment method was corrected after the refund, the refund is listed
 * with the method by which the money went back.
 * For a sale that was pulled from the backend, only refunds are stored as rows. Its payments then
 * come from the sale's header, or from `readSplitPayments` if the sale was paid by several methods
 * and these are known.
 */
export async function listPayments(salesNum: string, on: Statements): Promise<MethodAmount[]> {
  const payments = await on.query<MethodAmount>(
    `SELECT COALESCE(iif(paymentMethod = 'Refund', paymentType, NULL), paymentMethod, '') AS method,
       COALESCE(amount, 0) AS amount
     FROM tr_salespayment WHERE salesNum = ? ORDER BY createdAt, rowid`,
    [salesNum],
  );
  if (payments.some(({ amount }) => amount > 0)) return payments;
  const head = await on.queryFirst<MethodAmount>(
    `SELECT COALESCE(paymentMethod, '') AS method,
       CASE WHEN status = 'paid' AND COALESCE(paidAmount, 0) = 0 THEN grandTotal ELSE paidAmount END
         AS amount
     FROM tr_saleshead WHERE salesNum = ?`,
    [salesNum],
  );
  const refunded = payments.reduce((sum, { amount }) => sum - amount, 0);
  const paid = readWhole(head?.amount) + refunded;
  if (!head || paid <= 0) return payments;
  const parts = isSplitMethod(head.method) ? await readSplitPayments(salesNum, paid, on) : null;
  return [...(parts ?? [{ ...head, amount: paid }]), ...payments];
}

/**
 * Counts the different times of a sale's stored payments and refunds. Payments that were made
 * together have the same time. Voids and moves need this number, because each guest's payment was
 * rounded separately.
 */
export async function countPaymentTimes(salesNum: string, on: Statements): Promise<number> {
  const row = await on.queryFirst<{ visits: number }>(
    "SELECT COUNT(DISTINCT createdAt) AS visits FROM tr_salespayment WHERE salesNum = ?",
    [salesNum],
  );
  return row?.visits ?? 0;
}

/**
 * Stores the address of a picture that proves a payment. If a sale has several, the backend only
 * gets the newest one, with the report that the whole bill is paid.
 */
export async function storeProofUrl(
  proofUrl: string,
  { salesNum, clientId }: SaleOfPayments,
  tx: Statements,
): Promise<void> {
  await insertRecords(tx, "tr_salesinfo", [
    { id: newRowId(), salesNum, client_id: clientId, infoKey: PROOF_INFO_KEY, infoValue: proofUrl },
  ]);
}

/** The address of the newest picture that proves a payment of the sale; null if there is none. */
export async function readProofUrlOfSale(salesNum: string, on: Statements): Promise<string | null> {
  const info = await on.queryFirst<{ infoValue: string }>(
    "SELECT infoValue FROM tr_salesinfo WHERE salesNum = ? AND infoKey = ? ORDER BY rowid DESC LIMIT 1",
    [salesNum, PROOF_INFO_KEY],
  );
  return info?.infoValue ?? null;
}

const PROOF_INFO_KEY = "proofUrl";
