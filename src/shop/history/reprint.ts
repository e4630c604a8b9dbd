import { getDb, initDb, query, type SqlValue } from "../../base/db/database";
import { tr } from "../../base/i18n/lookup";
import { readCount, readText, readWhole } from "../../base/reading";
import { whatCounts } from "../../base/whatCounts";
import type { ReceiptParams } from "../orders/params";
import { lessRefunds, type PaidWith } from "../payment/backendMethod";
import { isCashMethod, methodLabel } from "../payment/methodLabel";
import { addedBy, type ReceiptCharges } from "../receipt/charges";
import { type CartLine, itemTotal } from "../sales/cartLine";
import { readSoldLines } from "../sales/storedOrder";
import { getSaleClientId, getSaleTip } from "../sales/storedSales";
import type { HistoryTxn } from "./historyTxn";
import { balance, chargesOfHead } from "./saleSums";

/** The receipt of a sale, once more. A void one, or one that is sold elsewhere, as the history lists it. */
export async function reprintParams(txn: HistoryTxn): Promise<ReceiptParams> {
  const { no, total, payment, mode, table, soldAt, discount, owed } = txn;
  const voided = txn.status === "Void";
  const marks = whatCounts({ table, voided, unpaid: owed !== undefined, soldAt });
  // A receipt without any name gets that of whoever prints it.
  const cashier = txn.isForeign || txn.cashier === "-" ? "" : txn.cashier;
  const method = methodLabel(payment, tr);
  const paidWith = voided ? undefined : txn.paidWith;
  const bill = { no, total, method, mode, cashier, ...marks, ...(paidWith && { paidWith }) };
  const stored = txn.isForeign || voided ? null : await readStoredBill(no);
  if (stored) return { ...bill, ...stored, ...(owed === undefined && (await readCash(no))) };
  const clientId = (await getSaleClientId(no)) ?? "";
  const tip = await getSaleTip(no);
  const items = txn.items.map(({ name, qty, price, note }) => {
    return { id: name, name, qty, basePrice: price, ...whatCounts({ note }) };
  });
  const sums = voided ? { discount } : balanceLines(items, total, { tip, discount });
  return { ...bill, ...sums, ...whatCounts({ clientId, tip }), items };
}

/** On a receipt, the discount contains those of the dishes. */
function balanceLines(items: readonly CartLine[], total: number, charges: ReceiptCharges) {
  const gross = items.reduce((sum, line) => sum + itemTotal(line), 0);
  const ownDiscounts = items.reduce((sum, line) => sum + (line.discount ?? 0), 0);
  const known = items.length > 0 ? gross + addedBy(charges) : total;
  const rest = balance(total, known, charges.discount);
  return { ...rest, discount: ownDiscounts + rest.discount };
}

/** What the sale comes to, as it stands now; null also when the database can't tell. */
export async function readStoredBill(salesNum: string): Promise<ReceiptParams | null> {
  try {
    await initDb();
    const head = await getDb().queryFirst<Record<string, SqlValue>>(
      `SELECT *, (SELECT infoValue FROM tr_salesinfo AS info
         WHERE info.salesNum = head.salesNum AND infoKey = 'ongkirCut') AS ongkirCut
       FROM tr_saleshead AS head WHERE salesNum = ?`,
      [salesNum],
    );
    if (!head) return null;
    const lines = await readSoldLines(salesNum, getDb());
    return billOf(
      head,
      lines.map(({ line }) => line),
    );
  } catch {
    return null;
  }
}

function billOf(head: Record<string, SqlValue>, items: readonly CartLine[]): ReceiptParams {
  const total = readWhole(head.grandTotal);
  const charges = chargesOfHead(head);
  return {
    // What the header calls discount no longer fits once a dish was voided or has moved.
    items,
    total,
    ...balanceLines(items, total, charges),
    ...charges,
    ...whatCounts({ tax: readCount(head.tax) }),
    ...whatCounts({ voucherCode: readText(head.voucherCode), clientId: readText(head.client_id) }),
  };
}

/** How a sale was closed, and the cash of it. What was given back later counts as change. */
async function readCash(salesNum: string): Promise<ReceiptParams> {
  const tenders = await query<PaidWith & { change: number }>(
    `SELECT COALESCE(paymentMethod, '') AS method, COALESCE(amount, 0) AS amount,
       COALESCE(changeAmount, 0) AS change
     FROM tr_salespayment WHERE salesNum = ? ORDER BY createdAt, rowid`,
    [salesNum],
  ).catch(() => []);
  const closing = tenders.filter(({ amount }) => amount > 0).at(-1)?.method ?? "";
  const method = methodLabel(closing, tr);
  if (!isCashMethod(closing)) return whatCounts({ method });
  const inCash = (payments: readonly PaidWith[]) =>
    payments.reduce((sum, each) => sum + (isCashMethod(each.method) ? each.amount : 0), 0);
  const cash = tenders.reduce((sum, { change }) => sum + change, inCash(tenders));
  return { method, cash, change: cash - inCash(lessRefunds(tenders)) };
}
