import { ApiPath } from "../../backend/api/apiPath";
import { type PulledList, pullList } from "../../backend/api/pullList";
import { initDb, query } from "../../base/db/database";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { getLang, type Lang } from "../../base/i18n/language";
import { tOf } from "../../base/i18n/lookup";
import { type JsonRecord, readName, readText, readWhole } from "../../base/reading";

/** A top-up or a payment in a member's history. */
export type MemberHistoryLine = {
  id: string;
  tanggal: string;
  keterangan: string;
  /** Positive for top-ups, negative for payments. */
  nominal: number;
};

/**
 * Loads the history that is stored on this device: top-ups and deposit payments, then the older
 * transaction log, then sales. Each part has 50 entries at most, the newest first.
 */
export async function loadMemberHistoryFromSqlite(
  memberId: string,
  lang: Lang,
): Promise<MemberHistoryLine[]> {
  await initDb();
  const lines: MemberHistoryLine[] = [];
  const add = async (sql: string, toLine: (row: JsonRecord) => MemberHistoryLine) => {
    const rows = await query<JsonRecord>(sql, [memberId]).catch(() => []);
    for (const row of rows) {
      const line = toLine(row);
      if (line.nominal !== 0) lines.push(line);
    }
  };
  await add(buildMovementsQuery("tr_memberdeposit"), ({ id, trxType, amount, trxDate }) => {
    const sum = readWhole(amount);
    // Payments may be stored without a minus sign.
    const isPayment = /withdraw/i.test(readText(trxType)) || sum < 0;
    return {
      id: readText(id) || `dep-${lines.length}`,
      tanggal: dayOf(trxDate),
      keterangan: tOf(isPayment ? "mem_pay_deposit" : "mem_topup_deposit", lang),
      nominal: isPayment ? -Math.abs(sum) : sum,
    };
  });
  await add(buildMovementsQuery("tr_membertransactionlog"), ({ id, trxType, amount, trxDate }) => ({
    id: readText(id) || `log-${lines.length}`,
    tanggal: dayOf(trxDate),
    keterangan: readText(trxType) || tOf("mem_txn_fallback", lang),
    nominal: readWhole(amount),
  }));
  // Payments from the deposit are in the history already, so they are subtracted from the sales.
  await add(
    `SELECT salesNum, salesDate, paymentMethod, MAX(0, grandTotal - (
       SELECT COALESCE(SUM(amount), 0) FROM tr_salespayment AS payment
       WHERE payment.salesNum = sale.salesNum AND paymentMethod LIKE '%deposit%')) AS grandTotal
     FROM tr_saleshead AS sale
     WHERE memberId = ? AND grandTotal >= 0.5 ORDER BY salesDate DESC LIMIT 50`,
    (sale) => toSaleLine(sale, `sale-${lines.length}`, lang),
  );
  return lines;
}

const buildMovementsQuery = (table: string) =>
  `SELECT id, trxType, amount, trxDate FROM ${table} WHERE memberId = ? ORDER BY trxDate DESC LIMIT 50`;

/**
 * Returns a function that loads a member's sales from the backend. The backend has a single list of
 * sales for the whole branch, which is fetched once and then reused. So create a new function for
 * each visit to the screen.
 */
export function createServerHistoryLoader() {
  let salesRequest: Promise<PulledList | null> | null = null;
  /**
   * Returns an empty list if the backend gives no answer, or no sale of this member. If the
   * backend's list is incomplete, the history that is stored on this device is added to the sales
   * found.
   */
  return async function loadServerMemberHistory(
    memberId: string,
    nama: string,
  ): Promise<MemberHistoryLine[]> {
    salesRequest ??= fetchSales();
    const sales = await salesRequest;
    if (!sales) salesRequest = null;
    const lines = (sales?.rows ?? [])
      .filter((sale) => readName(sale.customerName) === nama || sale.memberId === memberId)
      .filter(({ grandTotal }) => readWhole(grandTotal) > 0)
      .map((sale, index) => toSaleLine(sale, `srv-${index}`));
    if (!sales || sales.isWhole || lines.length === 0) return lines;
    const storedLines = await loadMemberHistoryFromSqlite(memberId, getLang()).catch(() => []);
    const ids = new Set(storedLines.map(({ id }) => id));
    return [...storedLines, ...lines.filter(({ id }) => !ids.has(id))];
  };
}

/**
 * The most sales that are fetched. All sales that were ever made would fill the tablet's memory.
 */
const MAX_SALES = 2000;

const fetchSales = () =>
  pullList({ path: ApiPath.pullSales, keys: ["salesNum", "salesDate"], mostRows: MAX_SALES });

function toSaleLine(sale: JsonRecord, fallbackId: string, lang?: Lang): MemberHistoryLine {
  const { salesNum, salesDate, grandTotal, paymentMethod } = sale;
  const [n, m] = [readText(salesNum), readText(paymentMethod)];
  return {
    id: n || fallbackId,
    tanggal: dayOf(salesDate),
    keterangan: fillPlaceholders(tOf("mem_pay_line", lang), { n, m }),
    nominal: -readWhole(grandTotal),
  };
}

const dayOf = (stored: unknown) => readText(stored).slice(0, 10);
