/**
 * Guests pay their shares of a bill one after the other. The first payment saves the whole sale,
 * unless the sale exists already, for example because dishes were moved to it from another bill.
 * The functions here add a share to a saved sale. The share that completes the bill also settles
 * the sale in the backend.
 */

import { type SharedSalePayment, saleEntryId } from "../../backend/outbox/entries";
import { enqueueSync, whenRestored } from "../../backend/outbox/outbox";
import { isSaleEntryStored } from "../../backend/outbox/storedEntries";
import { createTransactionOutbox } from "../../backend/outbox/transactionOutbox";
import { removeQueuedVoids } from "../../backend/outbox/unsentItems";
import { initDb, type SqlValue, type Transaction, withTransaction } from "../../base/db/database";
import { readCount, readId, readWhole } from "../../base/reading";
import { loadBinding } from "../../session/binding";
import { getSession } from "../../session/session";
import { getCashSessionId } from "../drawer/cashSession";
import { customerIdFromLocalKey, parseCustomerId } from "../members/memberIdentity";
import { announceStoredSale } from "./announce";
import { findBalanceMember, payFromDeposits } from "./deposits";
import { isTerminalBound, terminalUnboundError } from "./numbering";
import { buildSalePayload } from "./payload";
import type { SalePaymentEntry } from "./saleInput";
import { normalizeMethod } from "./saleNames";
import { insertPayments, storeProofUrl } from "./salePayments";
import type { ExtraWrites } from "./saleWriter";
import { settleSale } from "./settlement";
import { readStoredSale } from "./storedOrder";
import { reportUsedVouchers } from "./voucherBurns";
import { checkBillVoucher, checkPaymentVouchers, storeVoucherUses } from "./vouchers";

/** One guest's payment of a share. */
export type SharePayment = {
  payments: readonly SalePaymentEntry[];
  /** The method of the last payment, as the payment screen names it. */
  method: string;
  change?: number;
  /** The client id under which all shares of the bill are paid. */
  clientId?: string;
  /** The member on the bill. If the bill has none, the first member among the payments. */
  memberId?: string;
  customerId?: number | string;
  /** A tip that was added at the payment. It raises the total of the sale; `discount` lowers it. */
  tip?: number;
  discount?: number;
  /** The address of the picture that proves the payment. */
  proofUrl?: string;
  /** Whether the backend already has the report that the whole bill is paid. */
  isSettled?: boolean;
};

/** A saved share. Its payments may be lower than requested if a member's deposit was too low. */
type BookedShare = {
  payments: SalePaymentEntry[];
  /** What is paid of the whole bill by now. */
  paidTotal: number;
  grandTotal: number;
  fullyPaid: boolean;
};

/**
 * Adds one more guest's payment to a saved sale. If this rejects, for example because the sale is
 * void, nothing was saved. `writeAlso` runs in the same transaction.
 */
export async function appendGroupPayment(
  salesNum: string,
  sharePayment: SharePayment,
  writeAlso?: ExtraWrites,
): Promise<BookedShare> {
  if (!isTerminalBound()) throw terminalUnboundError();
  const number = salesNum.trim();
  if (number === "") throw new Error("salesNum kosong");
  const payments = listNonZeroPayments(sharePayment);
  const ready = [initDb(), whenRestored(), loadBinding()];
  const [cashSession] = await Promise.all([getCashSessionId(), ...ready]);
  const booked = await withTransaction(async (tx) => {
    const share = await writeShare(number, { ...sharePayment, payments }, readId(cashSession), tx);
    await writeAlso?.(tx);
    return share;
  });
  await announceStoredSale(number, sumOf(booked.payments));
  return booked;
}

/**
 * The id of the customer who gets the points for a bill that several guests pay: the bill's own
 * member, or else the guest who was named last. `head`: the header row of the sale, if it exists.
 * `payer`: the customer who pays now.
 */
export function findPointsCustomer(
  head: Partial<Record<"memberId" | "customerId", SqlValue>> | null,
  payer: number | null | undefined,
): number | null {
  const storedCustomerId = parseCustomerId(head?.customerId);
  return head?.memberId
    ? (storedCustomerId ?? customerIdFromLocalKey(head.memberId))
    : (payer ?? storedCustomerId);
}

function listNonZeroPayments({ payments, method }: SharePayment): SalePaymentEntry[] {
  return payments
    .map((payment) => ({
      ...payment,
      method: payment.method || method || "split",
      amount: readCount(payment.amount),
    }))
    .filter(({ amount }) => amount > 0);
}

type Head = Record<
  "client_id" | "branchId" | "memberId" | "voucherCode" | "status" | "onlineOrderId",
  string | null
> &
  Record<
    | "grandTotal"
    | "subtotal"
    | "discount"
    | "tip"
    | "paidAmount"
    | "changeAmount"
    | "customerId"
    | "voucherAmount",
    number | null
  >;

async function writeShare(
  salesNum: string,
  sharePayment: SharePayment,
  cashSessionId: number | null,
  tx: Transaction,
): Promise<BookedShare> {
  const head = await tx.queryFirst<Head>("SELECT * FROM tr_saleshead WHERE salesNum = ?", [
    salesNum,
  ]);
  // A cancelled sale can't be paid.
  if (!head || head.status === "void") throw new Error(`Head ${salesNum} tidak ada`);
  const clientId = (sharePayment.clientId || head.client_id)?.trim() || null;
  const sale = {
    salesNum,
    clientId,
    branchId: head.branchId,
    userId: getSession()?.userId?.trim() || null,
    at: new Date().toISOString(),
    memberId: head.memberId,
  };
  const possiblePayers = [...sharePayment.payments, sharePayment];
  const payerId = possiblePayers.map((payer) => parseCustomerId(payer.customerId)).find(Boolean);
  const memberId = possiblePayers.map((payer) => payer.memberId?.trim()).find(Boolean);
  const payer = await findBalanceMember(memberId, payerId, tx);
  const { recorded } = await payFromDeposits(sharePayment.payments, payer, sale, tx);
  // Without a payment, the share is only valid if discounts or a voucher cover the whole bill.
  if (recorded.length === 0 && readCount(head.grandTotal) > 0) throw new Error("nominal kosong");

  const spend = readWhole(head.subtotal) + readWhole(head.discount);
  const paidWith = await checkPaymentVouchers(recorded, head.voucherCode, spend, tx);
  const billVoucher = isUnpaid(head)
    ? await checkBillVoucher(await readStoredSale(salesNum, tx), spend, tx)
    : null;
  const vouchers = billVoucher ? [billVoucher, ...paidWith] : paidWith;
  const tip = readCount(sharePayment.tip);
  const discount = readCount(sharePayment.discount);
  const total = Math.max(0, readWhole(head.grandTotal) + tip - discount);
  const share = sumOf(recorded);
  const paidTotal = readWhole(head.paidAmount) + share;
  const fullyPaid = paidTotal >= total;
  const customerId = findPointsCustomer(head, parseCustomerId(sharePayment.customerId) ?? payerId);
  await tx.run(
    `UPDATE tr_saleshead SET grandTotal = ?, tip = ?, discount = ?, paidAmount = ?,
       changeAmount = ?, paymentMethod = ?, status = ?, customerId = ?,
       voucherAmount = COALESCE(?, voucherAmount),
       updatedAt = ?, syncDate = NULL
     WHERE salesNum = ?`,
    [
      total,
      readWhole(head.tip) + tip,
      readWhole(head.discount) + discount,
      paidTotal,
      readWhole(head.changeAmount) + readCount(sharePayment.change),
      normalizeMethod(sharePayment.method),
      fullyPaid ? "paid" : "open",
      customerId,
      billVoucher?.amount ?? null,
      sale.at,
      salesNum,
    ],
  );
  await insertPayments(recorded, sale, vouchers, tx);
  if (sharePayment.proofUrl) await storeProofUrl(sharePayment.proofUrl, sale, tx);
  await storeVoucherUses(vouchers, sale, tx);

  if (clientId && isNewToBackend(head) && !(await isSaleEntryStored(salesNum, tx))) {
    const stored = await readStoredSale(salesNum, tx);
    const order = { ...stored, clientId, method: sharePayment.method, payments: recorded };
    const outbox = createTransactionOutbox(tx);
    await outbox.addEntry("order", buildSalePayload(order), saleEntryId(clientId));
    tx.afterCommit(() => removeQueuedVoids(salesNum));
  } else {
    const report: SharedSalePayment = {
      op: "group-payment",
      salesNum,
      ...(clientId && { clientId, client_id: clientId }),
      payments: recorded.map(toReportedPayment),
      method: sharePayment.method,
      paidTotal,
      fullyPaid,
    };
    tx.afterCommit(() => enqueueSync("order", report));
  }
  if (clientId) await reportUsedVouchers(vouchers, clientId, tx);
  if (fullyPaid && !sharePayment.isSettled)
    await settleSale(salesNum, tx, { clientId, cashSessionId });
  return { payments: recorded, paidTotal, grandTotal: total, fullyPaid };
}

const sumOf = (payments: readonly SalePaymentEntry[]) =>
  payments.reduce((sum, { amount }) => sum + amount, 0);

/**
 * Whether nobody has paid yet, and the voucher on the bill hasn't been used. That voucher is used
 * with the first payment.
 */
const isUnpaid = ({ paidAmount, voucherAmount }: Head) =>
  readCount(paidAmount) === 0 && readCount(voucherAmount) === 0;

/**
 * Whether the backend doesn't seem to have the sale yet: nobody has paid, and no order id is
 * stored.
 */
function isNewToBackend({ paidAmount, onlineOrderId }: Head): boolean {
  return readCount(paidAmount) === 0 && !onlineOrderId;
}

function toReportedPayment(payment: SalePaymentEntry): SharedSalePayment["payments"][number] {
  const { method, amount, approvalCode } = payment;
  const customerId = parseCustomerId(payment.customerId);
  const voucherCode = payment.voucherCode?.trim();
  return {
    method,
    amount,
    ...(approvalCode && { approvalCode }),
    ...(customerId && { customerId }),
    ...(voucherCode && { voucherCode }),
  };
}
