import { BRANCH_CONDITION } from "../../base/db/branchRows";
import { initDb, query, type SqlValue } from "../../base/db/database";
import { readCount, readId, readName, readText, readWhole } from "../../base/reading";
import { DAY_MS, localMidnight } from "../../base/time/days";
import { dbNowInTz, fmtSalesDateInTz } from "../../base/time/format";
import { parseStoredTime } from "../../base/time/zone";
import { withoutEmptyFields } from "../../base/withoutEmptyFields";
import { getBranchId } from "../../session/binding";
import { readChargesOfHead } from "../receipt/storedReceipt";
import type { MethodAmount } from "../sales/backendMethod";
import { CHARGE_COLUMNS } from "../sales/guestsAndCharges";
import { loadPayments, sumByMethod } from "../sales/paidWith";
import { normalizeMethod } from "../sales/saleNames";
import { holderName } from "../shifts/staffNames";
import { hasRefund } from "../voids/voidPlan";
import { haveSameKind } from "../voids/writePaymentMethod";
import { type HistoryLine, type HistoryStatus, type HistoryTxn, modeLabel } from "./historyTxn";
import { lineAmount } from "./saleSums";

type Row = Record<string, SqlValue>;

/**
 * SQL condition for the newest 300 sales, those of one or two days before them, and all sales
 * between two times. If the device's clock was ahead for some time, the newest 300 can all have
 * dates in the future. Its parameters are the branch's id, twice, and the two times. With `UNION`
 * instead of `UNION ALL`, SQLite would read the whole table.
 */
const HISTORY_CONDITION = `${BRANCH_CONDITION} AND rowid IN (
  WITH newest AS (SELECT rowid AS id, salesDate FROM tr_saleshead WHERE ${BRANCH_CONDITION}
    ORDER BY salesDate DESC, rowid DESC LIMIT 300)
  SELECT id FROM newest
  UNION ALL SELECT rowid FROM tr_saleshead
    WHERE salesDate >= (SELECT date(MIN(salesDate), '-1 day') FROM newest)
  UNION ALL SELECT rowid FROM tr_saleshead WHERE salesDate >= ? AND salesDate < ?)`;

/**
 * The branch's newest sales on this device. Without a limit, these are the newest 300, the others
 * of the oldest day among them, so that each day's turnover is right, and all of yesterday and
 * today, because a bar's evening spans two days. Rejects if the database can't be read.
 */
export async function loadHistory(limit?: number): Promise<HistoryTxn[]> {
  const branch = getBranchId();
  if (limit !== undefined) return loadSales(BRANCH_CONDITION, [branch, Math.max(1, limit)]);
  const [since, until] = [midnightInBranch(-1), midnightInBranch(2)];
  // Pulled sales may have times of the branch's zone: compared as text, today's may look like
  // tomorrow's. So the query reads a day more, and the list then leaves out what isn't wanted.
  const range = [since, until + DAY_MS].map((time) => new Date(time).toISOString());
  const sales = await loadSales(HISTORY_CONDITION, [branch, branch, ...range, -1]);
  return sales.filter(
    ({ date, soldAt = 0 }, index) =>
      index < 300 || date === sales[299]?.date || (soldAt >= since && soldAt < until),
  );
}

/** The beginning of the day that is `days` after today, in the branch's time zone. */
const midnightInBranch = (days: number) =>
  parseStoredTime(`${dbNowInTz(localMidnight(days)).slice(0, 10)} 00:00`);

/** Loads one sale by its number. Returns null if it isn't stored on this device. */
export async function loadStoredSale(salesNum: string): Promise<HistoryTxn | null> {
  const [sale = null] = await loadSales("salesNum = ?", [salesNum, 1]);
  return sale;
}

/**
 * Loads sales with their lines and payments. That takes three queries, however many sales there
 * are. Only the names of cashiers may need some more.
 */
async function loadSales(condition: string, params: SqlValue[]): Promise<HistoryTxn[]> {
  await initDb();
  const heads = await query<Row>(
    `SELECT salesNum, salesDate, salesMode, tableNo, customerName, subtotal, discount, grandTotal, paidAmount,
       ${Object.values(CHARGE_COLUMNS)}, tip, ongkir, voucherAmount, paymentMethod, status,
       onlineOrderId, createdAt, updatedAt,
       (SELECT infoValue FROM tr_salesinfo AS info
         WHERE info.salesNum = tr_saleshead.salesNum AND infoKey = 'ongkirCut') AS ongkirCut,
       cashierName, userId
     FROM tr_saleshead WHERE ${condition}
     ORDER BY salesDate DESC, rowid DESC LIMIT ?`,
    params,
  );
  const numbers = JSON.stringify(heads.map(({ salesNum }) => salesNum));
  const [lines, payments] = await Promise.all([
    query<Row>(
      `SELECT salesNum, menuName, qty, price, note, discount, subtotal FROM tr_salesmenu
       WHERE salesNum IN (SELECT value FROM json_each(?)) ORDER BY rowid`,
      [numbers],
    ),
    loadPayments(heads.map(({ salesNum }) => salesNum)),
  ]);
  const cashierOf = await loadCashiers(heads);
  const linesOf = new Map<SqlValue, HistoryLine[]>();
  for (const row of lines) {
    const linesOfSale = linesOf.get(row.salesNum ?? null);
    if (linesOfSale) linesOfSale.push(readLine(row));
    else linesOf.set(row.salesNum ?? null, [readLine(row)]);
  }
  return heads
    .map((head) => ({ head, at: parseStoredTime(readText(head.salesDate)) }))
    .sort((a, b) => (b.at || 0) - (a.at || 0))
    .map(({ head, at }) => ({
      ...fmtSalesDateInTz(at),
      ...(at && { soldAt: at }),
      cashier: cashierOf(head),
      ...readHead(
        head,
        linesOf.get(head.salesNum ?? null) ?? [],
        payments.get(readText(head.salesNum)),
      ),
    }));
}

/** Finds the cashiers' names. Pulled sales only have the cashier's id. */
async function loadCashiers(heads: readonly Row[]): Promise<(head: Row) => string> {
  const storedNameOf = ({ cashierName }: Row) => readText(cashierName).trim();
  const unnamed = heads.filter((head) => !storedNameOf(head)).map(({ userId }) => readText(userId));
  const names = new Map<string, string>();
  for (const userId of new Set(unnamed)) {
    const name = userId && (await holderName(userId));
    if (name !== userId) names.set(userId, name);
  }
  return (head) => storedNameOf(head) || names.get(readText(head.userId)) || "-";
}

function readLine({ menuName, qty, price, note, discount, subtotal }: Row): HistoryLine {
  return {
    name: readText(menuName) || "-",
    qty: readWhole(qty),
    price: readWhole(price),
    ...withoutEmptyFields({ note: readText(note), discount: readCount(discount) }),
    ...((subtotal || discount) && { amount: readWhole(subtotal) }),
  };
}

function readHead(
  head: Row,
  items: HistoryLine[],
  payments: readonly MethodAmount[] = [],
): Omit<HistoryTxn, "date" | "time" | "soldAt" | "cashier"> {
  const salesNum = readText(head.salesNum);
  const total = readWhole(head.grandTotal);
  const status = statusOf(head.status);
  const owed = status === "Batal" ? Math.max(0, total - readCount(head.paidAmount)) : 0;
  const serverId = readId(head.onlineOrderId);
  const tenders = payments.filter(({ method }) => method !== "Refund");
  const dishes = {
    price: items.reduce((sum, line) => sum + lineAmount(line), 0),
    ownDiscounts: items.reduce((sum, { discount = 0 }) => sum + discount, 0),
  };
  const payment = normalizeMethod(tenders[0]?.method || readText(head.paymentMethod) || "Tunai");
  return {
    id: salesNum,
    no: salesNum,
    ...withoutEmptyFields({ table: readText(head.tableNo), customer: readName(head.customerName) }),
    mode: modeLabel(readText(head.salesMode)),
    items,
    subtotal: readWhole(head.subtotal),
    discount: readWhole(head.discount),
    tax: readWhole(head.tax),
    total,
    payment,
    status,
    charges: readChargesOfHead(head, dishes),
    ...(serverId && { serverId }),
    ...(owed > 0 && { owed }),
    ...(hasRefund({ tenders: payments }) && { hasRefund: true }),
    ...(head.updatedAt === null && { isPulled: true }),
    ...(!haveSameKind([payment, ...tenders.map(({ method }) => method)]) && { isMixed: true }),
    ...(tenders.length > 1 && { paidWith: sumByMethod(status === "Void" ? tenders : payments) }),
  };
}

function statusOf(stored: SqlValue | undefined): HistoryStatus {
  if (stored === "void") return "Void";
  return stored === "paid" ? "Selesai" : "Batal";
}
