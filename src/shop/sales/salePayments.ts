import type { Statements } from "../../base/db/database";
import { insertRecords } from "../../base/db/insertRecords";
import { readWhole } from "../../base/reading";
import { roundHalfUp } from "../../base/rounding";
import { findShiftId } from "../drawer/shiftLog";
import type { PaidWith } from "./backendMethod";
import { newRowId } from "./ids";
import { isSplit, readPaidThere } from "./paidThere";
import type { SalePaymentEntry } from "./saleInput";
import { isTurnedDown, type VoucherUse } from "./vouchers";

/** In place of a shift: another till has given the money back. */
export const OTHER_DRAWER = "-";

type PaidSale = { salesNum: string; clientId: string | null; at: string };

/** What was handed over for all the payments together, and given back. */
type Handover = { cash: number; change: number };

/** With a handover, the last payment is the one that closes the bill and gets the change. */
export async function insertPayments(
  payments: readonly SalePaymentEntry[],
  { salesNum, clientId, at }: PaidSale,
  vouchers: readonly VoucherUse[],
  tx: Statements,
  handover?: Handover,
): Promise<void> {
  const shiftId = await findShiftId(tx);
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
  return code && !isTurnedDown(code, vouchers) ? code : null;
}

/**
 * The oldest first, and below 0 what was given back, by its own method where the sale was corrected since. A sale
 * that came with a pull has no payments here, since its money lies in no drawer of this till: it was paid by its
 * header's method, or in the ways that the merchant has told.
 */
export async function listPayments(salesNum: string, on: Statements): Promise<PaidWith[]> {
  const payments = await on.query<PaidWith>(
    `SELECT COALESCE(iif(paymentMethod = 'Refund', paymentType, NULL), paymentMethod, '') AS method,
       COALESCE(amount, 0) AS amount
     FROM tr_salespayment WHERE salesNum = ? ORDER BY createdAt, rowid`,
    [salesNum],
  );
  if (payments.some(({ amount }) => amount > 0)) return payments;
  const head = await on.queryFirst<PaidWith>(
    `SELECT COALESCE(paymentMethod, '') AS method,
       CASE WHEN status = 'paid' AND COALESCE(paidAmount, 0) = 0 THEN grandTotal ELSE paidAmount END
         AS amount
     FROM tr_saleshead WHERE salesNum = ?`,
    [salesNum],
  );
  const givenBack = payments.reduce((sum, { amount }) => sum - amount, 0);
  const paid = readWhole(head?.amount) + givenBack;
  if (!head || paid <= 0) return payments;
  const parts = isSplit(head.method) ? await readPaidThere(salesNum, paid, on) : null;
  return [...(parts ?? [{ ...head, amount: paid }]), ...payments];
}

/** How many guests have paid, each a share that was rounded for itself. */
export async function countVisits(salesNum: string, on: Statements): Promise<number> {
  // All payments of one visit are written together.
  const row = await on.queryFirst<{ visits: number }>(
    "SELECT COUNT(DISTINCT createdAt) AS visits FROM tr_salespayment WHERE salesNum = ?",
    [salesNum],
  );
  return row?.visits ?? 0;
}

/** The picture that proves a payment waits here until the whole bill is settled. */
export async function keepProof(
  proofUrl: string,
  { salesNum, clientId }: PaidSale,
  tx: Statements,
): Promise<void> {
  await insertRecords(tx, "tr_salesinfo", [
    { id: newRowId(), salesNum, client_id: clientId, infoKey: PROOF, infoValue: proofUrl },
  ]);
}

/** The newest one; null without any. */
export async function readKeptProof(salesNum: string, on: Statements): Promise<string | null> {
  const info = await on.queryFirst<{ infoValue: string }>(
    "SELECT infoValue FROM tr_salesinfo WHERE salesNum = ? AND infoKey = ? ORDER BY rowid DESC LIMIT 1",
    [salesNum, PROOF],
  );
  return info?.infoValue ?? null;
}

const PROOF = "proofUrl";
