import { query } from "../../base/db/database";
import { withoutEmptyFields } from "../../base/withoutEmptyFields";
import type { ReceiptParams } from "../orders/params";
import { readDepositLine } from "../receipt/depositLine";
import { findDiscountAndOtherOfLines, readStoredReceipt } from "../receipt/storedReceipt";
import type { MethodAmount } from "../sales/backendMethod";
import { isCash } from "../sales/isCash";
import { getSaleClientId, getSaleTip } from "../sales/storedSales";
import { type HistoryTxn, methodsOf } from "./historyTxn";
import { loadPaymentsAndRefunds } from "./paymentsAndRefunds";

/**
 * Creates the parameters that show the receipt of a sale again. If the sale isn't stored on this
 * device, the receipt has the data that the history lists. For a void sale, the dishes come from
 * the history's list too, but payments and refunds are read from the database.
 */
export async function reprintParams(txn: HistoryTxn): Promise<ReceiptParams> {
  const { no, orderId, total, mode, table, customer, soldAt, discount, owed } = txn;
  const voided = txn.status === "Void";
  const unpaid = owed !== undefined;
  const optionalFields = withoutEmptyFields({ orderId, table, customer, voided, unpaid, soldAt });
  // With an empty text, the receipt names no cashier. If the field were missing, it would name the
  // signed-in user.
  const cashier = txn.isForeign || txn.cashier === "-" ? "" : txn.cashier;
  const method = owed === total ? "" : methodsOf(txn).join(" + ");
  // Without a list of payments, the receipt would show the whole total as paid.
  const partPaid = method && unpaid ? [{ method, amount: total - owed }] : undefined;
  const paidWith = voided ? undefined : (txn.paidWith ?? partPaid);
  const paymentsAndRefunds = txn.isForeign ? null : await loadPaymentsAndRefunds(no);
  const tenders = paymentsAndRefunds ?? (paidWith && { paidWith });
  const bill = { no, total, method, mode, cashier, ...optionalFields, ...tenders };
  const stored = txn.isForeign || voided ? null : await readStoredReceipt(no);
  if (stored) {
    const memberLine = await readDepositLine(no);
    const cash = owed === undefined ? await loadLastPayment(no) : {};
    return { ...bill, ...stored, ...cash, ...withoutEmptyFields({ memberLine }) };
  }
  const items = txn.items.map(({ name, qty, price, note }) => {
    return { id: name, name, qty, basePrice: price, ...withoutEmptyFields({ note }) };
  });
  if (voided && total === 0) {
    const takenBack = items.reduce((sum, { qty, basePrice }) => sum + qty * basePrice, 0);
    return { ...bill, ...withoutEmptyFields({ takenBack }), items };
  }
  // A sale on this device with the number of a foreign order is another sale.
  const ownNo = txn.isForeign ? "" : no;
  const clientId = (await getSaleClientId(ownNo)) ?? "";
  const tip = await getSaleTip(ownNo);
  const sums = findDiscountAndOtherOfLines(items, total, { tip, discount });
  return { ...bill, ...sums, ...withoutEmptyFields({ clientId, tip }), items };
}

/**
 * Loads the method of the last payment. If that was cash, also the cash that the guests have handed
 * over, and their change, both summed up over all payments.
 */
async function loadLastPayment(salesNum: string): Promise<ReceiptParams> {
  const tenders = await query<MethodAmount & { change: number }>(
    `SELECT COALESCE(paymentMethod, '') AS method, COALESCE(amount, 0) AS amount,
       COALESCE(changeAmount, 0) AS change
     FROM tr_salespayment WHERE salesNum = ? ORDER BY createdAt, rowid`,
    [salesNum],
  ).catch(() => []);
  const method = tenders.filter(({ amount }) => amount > 0).at(-1)?.method ?? "";
  const sumOf = (amountOf: (tender: (typeof tenders)[number]) => number) =>
    tenders.reduce((sum, tender) => sum + amountOf(tender), 0);
  if (!isCash(method)) return withoutEmptyFields({ method });
  const change = sumOf((tender) => tender.change);
  const cash = change + sumOf((tender) => (isCash(tender.method) ? tender.amount : 0));
  return { method, cash, change };
}
