/**
 * Stores a bill as a sale once guests pay, in one transaction: its lines and payments, and what it
 * takes from stock, deposits and vouchers. The backend, the kitchen and the customer display are
 * informed after that.
 */

import { saleEntryId } from "../../backend/outbox/entries";
import { storeEntry } from "../../backend/outbox/storedEntries";
import { initDb, type Statements, type Transaction, withTransaction } from "../../base/db/database";
import { insertRecords } from "../../base/db/insertRecords";
import { logAndReturn, logIfItFails } from "../../base/failures";
import { readCount, readWhole } from "../../base/reading";
import { roundHalfUp } from "../../base/rounding";
import { getBranchId, getTerminal, loadBinding } from "../../session/binding";
import { getSession } from "../../session/session";
import { findOpenShiftId } from "../drawer/shiftLog";
import { announceNewSale } from "./announce";
import { lineSubtotal, unitPrice } from "./cartLine";
import { findBalanceMember, isDeposit, memberKeyOf, payFromDeposits } from "./deposits";
import { chargeColumns, chargesOfSale, guestColumns, readGuests } from "./guestsAndCharges";
import { newRowId, newSaleClientId, queueNoOf } from "./ids";
import { isTerminalBound, nextSalesNumRetry, terminalUnboundError } from "./numbering";
import { buildSalePayload, recordSale } from "./payload";
import { toDisplayLines } from "./saleForDisplay";
import type { SaleInput, SalePaymentEntry } from "./saleInput";
import { insertLines } from "./saleLines";
import { normalizeMethod, normalizeSalesMode } from "./saleNames";
import { insertPayments, storeProofUrl } from "./salePayments";
import { backfillSaleClientIds } from "./storedSales";
import { reportUsedVouchers } from "./voucherBurns";
import {
  checkBillVoucher,
  checkPaymentVouchers,
  storeVoucherUses,
  type VoucherUse,
} from "./vouchers";

export type ExtraWrites = (tx: Transaction) => Promise<void>;

/**
 * A stored sale with its number. If the sale was passed with `payments`, they now have the amounts
 * that were really paid: a member's deposit may have been too low.
 */
type BookedSale = SaleInput & { salesNum: string };

/**
 * Saves a sale and queues it for the backend. If this rejects, nothing was saved. `writeAlso` runs
 * in the same transaction, for other changes that must be saved together with the sale.
 */
export async function saveAndQueueSale(
  sale: SaleInput,
  writeAlso?: ExtraWrites,
): Promise<BookedSale> {
  const booked = await saveSale(sale, writeAlso);
  recordSale(booked);
  return booked;
}

/**
 * Saves a sale without queueing it for the backend. Only its vouchers and deposit payments are
 * reported. Use `saveAndQueueSale` instead, unless the caller reports the sale itself. If nobody
 * reports a sale with a `clientId`, the next start of the app queues it. If this rejects, nothing
 * was saved.
 */
export async function saveSale(sale: SaleInput, writeAlso?: ExtraWrites): Promise<BookedSale> {
  if (!isTerminalBound()) throw terminalUnboundError();
  const keys = {
    salesNum: sale.salesNum || (await nextSalesNumRetry()),
    clientId: sale.clientId || newSaleClientId(),
    branchId: getBranchId(),
    terminalId: getTerminal().terminalCode || null,
    userId: getSession()?.userId?.trim() || null,
    cashierName: getSession()?.name ?? "",
    at: new Date().toISOString(),
  };
  await Promise.all([initDb(), loadBinding()]);
  await backfillSaleClientIds();
  const saved = await withTransaction(async (tx) => {
    const written = await writeSale(sale, keys, tx);
    await reportUsedVouchers(written.vouchers, keys.clientId, tx);
    await writeAlso?.(tx);
    return written;
  }).catch((error) => {
    throw error instanceof Error ? error : new Error("gagal menyimpan penjualan");
  });

  const { payments, status } = saved;
  const discount = readCount(sale.discountTotal) + readCount(sale.ongkirCut);
  const total = roundHalfUp(sale.grandTotal);
  // After a payment, the customer display thanks the guest and shows the amount that was paid.
  const paid = payments.length > 0 && {
    due: sum(payments.map(({ amount }) => amount)),
    status: "paid",
  };
  const sold = { ...keys, total, discount, status, ...paid };
  // The sale is saved. A failure from here on must not reject, or the cashier would make the sale
  // again.
  logIfItFails("show a saved sale on displays", () =>
    announceNewSale({ ...sold, lines: toDisplayLines(sale.items ?? []) }),
  );
  return { ...sale, salesNum: keys.salesNum, ...(sale.payments?.length && { payments }) };
}

/** Like `saveSale`, but doesn't wait until the sale is saved. A failure is only logged. */
export function saveSaleSafe(sale: SaleInput): void {
  saveSale(sale).catch(logAndReturn("save a sale"));
}

/** The number and ids of a sale, and by whom, where and when it was sold. */
type SaleKeys = {
  salesNum: string;
  clientId: string;
  branchId: string;
  terminalId: string | null;
  userId: string | null;
  cashierName: string;
  at: string;
};

type SavedSale = {
  payments: SalePaymentEntry[];
  vouchers: VoucherUse[];
  status: "paid" | "open";
};

/**
 * Writes a sale in the given transaction, with its changes of stock, deposits and vouchers. The
 * caller reports the sale and its vouchers to the backend, and shows the sale on the displays.
 */
export async function writeSale(
  sale: SaleInput,
  keys: SaleKeys,
  tx: Transaction,
): Promise<SavedSale> {
  const { items = [], method, grandTotal, change } = sale;
  // If the total is 0, for example because a voucher covers the whole bill, there is no payment.
  const whole = grandTotal > 0 ? [{ method, amount: grandTotal }] : [];
  const givenPayments = sale.payments?.length ? sale.payments : whole;
  const memberId = givenPayments.some(isDeposit)
    ? await findBalanceMember(sale.memberId, sale.customerId, tx)
    : memberKeyOf(sale.memberId, sale.customerId);
  const deposits = await payFromDeposits(givenPayments, memberId, { ...keys, memberId }, tx);
  const { payments, recorded } = deposits;

  const spend = roundHalfUp(sum(items.map((line) => unitPrice(line) * line.qty)));
  const billVoucher = await checkBillVoucher(sale, spend, tx);
  const paidWith = await checkPaymentVouchers(recorded, sale.voucherCode, spend, tx);
  const vouchers = billVoucher ? [billVoucher, ...paidWith] : paidWith;

  const total = roundHalfUp(grandTotal);
  const paid = sum(recorded.map(({ amount }) => amount));
  const status = total > 0 && roundHalfUp(paid) < total ? "open" : "paid";
  await insertRecords(tx, "tr_saleshead", [
    {
      ...buildBillColumns(sale),
      ...(await buildSellerColumns(keys, tx)),
      memberId: memberId || null,
      voucherAmount: billVoucher?.amount ?? 0,
      paidAmount: roundHalfUp(paid),
      changeAmount: roundHalfUp(change ?? Math.max(0, paid - grandTotal)),
      paymentMethod: normalizeMethod(recorded[0]?.method ?? method),
      status,
      queueNumber: sale.queueNumber?.trim() || queueNoOf(keys.salesNum),
    },
  ]);
  await insertLines(items, keys, tx);
  const handover = { cash: sale.cash ?? paid, change: change ?? 0 };
  await insertPayments(recorded, keys, paidWith, tx, handover);
  if (sale.proofUrl) await storeProofUrl(sale.proofUrl, keys, tx);
  await storeVoucherUses(vouchers, keys, tx);
  await insertOtherRows(sale, keys, tx);
  if (sale.clientId) {
    const payload = buildSalePayload({ ...sale, salesNum: keys.salesNum, payments });
    await storeEntry({ id: saleEntryId(sale.clientId), kind: "order", payload }, tx);
  }
  return { payments, vouchers, status };
}

const sum = (amounts: number[]) => amounts.reduce((total, amount) => total + amount, 0);

/** The columns of the sale's header that come from the bill. */
function buildBillColumns(sale: SaleInput) {
  return {
    salesMode: normalizeSalesMode(sale.mode),
    subtotal: roundHalfUp(sale.subtotal ?? sum((sale.items ?? []).map(lineSubtotal))),
    discount: readWhole(sale.discountTotal),
    ...chargeColumns(chargesOfSale(sale)),
    tip: readWhole(sale.tipTotal),
    // Stored even if the voucher was refused, because the guest asked for it.
    voucherCode: sale.voucherCode || null,
    grandTotal: roundHalfUp(sale.grandTotal),
    tableNo: sale.tableId || null,
    ...guestColumns(readGuests(sale)),
    ongkir: readWhole(sale.ongkir),
  };
}

/** The columns of the sale's header that say by whom, where and when it was sold. */
async function buildSellerColumns({ clientId, at, ...till }: SaleKeys, tx: Statements) {
  return {
    ...till,
    client_id: clientId,
    shiftId: await findOpenShiftId(tx),
    salesDate: at,
    createdAt: at,
    updatedAt: at,
  };
}

/** Stores the other rows of a sale: the platform fee, the kitchen ticket and notes. */
async function insertOtherRows(sale: SaleInput, keys: SaleKeys, tx: Statements): Promise<void> {
  const { salesNum, clientId, at } = keys;
  const createRowKeys = () => ({ id: newRowId(), salesNum, client_id: clientId });
  const feeAmount = readWhole(sale.feeQEL);
  if (feeAmount > 0) {
    await insertRecords(tx, "tr_platformfee", [
      { ...createRowKeys(), platform: "total", feeAmount },
    ]);
  }
  // The kitchen may have the ticket already and be working on it, so its status stays.
  await tx.run(
    `INSERT INTO tr_kitchenticket (id, ticketNo, salesNum, client_id, status, createdAt, updatedAt)
     VALUES (?, ?, ?, ?, 'Baru', ?, ?)
     ON CONFLICT(id) DO UPDATE SET client_id = excluded.client_id`,
    [`kt-${salesNum}`, salesNum, salesNum, clientId, at, at],
  );
  const ongkirCut = readWhole(sale.ongkirCut);
  const notes = [
    { infoKey: "approvedBy", infoValue: sale.approvedBy ?? "" },
    { infoKey: "ongkirCut", infoValue: ongkirCut > 0 ? String(ongkirCut) : "" },
  ].filter(({ infoValue }) => infoValue !== "");
  await insertRecords(
    tx,
    "tr_salesinfo",
    notes.map((note) => ({ ...createRowKeys(), ...note })),
  );
}
