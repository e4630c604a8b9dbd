import { ApiPath } from "../../backend/api/apiPath";
import { askInTime } from "../../backend/api/wire";
import { initDb, query } from "../../base/db/database";
import { fill } from "../../base/i18n/fill";
import type { Lang } from "../../base/i18n/language";
import { tOf } from "../../base/i18n/lookup";
import { type JsonRecord, readList, readRecord, readText, readWhole } from "../../base/reading";

/** One line of what a member has paid in and bought. */
export type MemberHistoryLine = {
  id: string;
  tanggal: string;
  keterangan: string;
  /** Positive for money that was paid in, negative for payments. */
  nominal: number;
};

/** What the device knows: deposits, then the older log, then sales, each with the newest first. */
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
  await add(movementsOf("tr_memberdeposit"), ({ id, trxType, amount, trxDate }) => {
    const sum = readWhole(amount);
    // Payments are stored without a sign.
    const isPayment = /withdraw/i.test(readText(trxType)) || sum < 0;
    return {
      id: readText(id) || `dep-${lines.length}`,
      tanggal: dayOf(trxDate),
      keterangan: tOf(isPayment ? "mem_pay_deposit" : "mem_topup_deposit", lang),
      nominal: isPayment ? -Math.abs(sum) : sum,
    };
  });
  await add(movementsOf("tr_membertransactionlog"), ({ id, trxType, amount, trxDate }) => ({
    id: readText(id) || `log-${lines.length}`,
    tanggal: dayOf(trxDate),
    keterangan: readText(trxType) || tOf("mem_txn_fallback", lang),
    nominal: readWhole(amount),
  }));
  // What was paid from the deposit stands there already.
  await add(
    `SELECT salesNum, salesDate, paymentMethod, MAX(0, grandTotal - (
       SELECT COALESCE(SUM(amount), 0) FROM tr_salespayment AS payment
       WHERE payment.salesNum = sale.salesNum AND paymentMethod LIKE '%deposit%')) AS grandTotal
     FROM tr_saleshead AS sale
     WHERE memberId = ? AND grandTotal >= 0.5 ORDER BY salesDate DESC LIMIT 50`,
    (sale) => saleLine(sale, `sale-${lines.length}`, lang),
  );
  return lines;
}

const movementsOf = (table: string) =>
  `SELECT id, trxType, amount, trxDate FROM ${table} WHERE memberId = ? ORDER BY trxDate DESC LIMIT 50`;

/** What the backend knows, for one visit: it has a single list for the whole branch. */
export function createServerHistory() {
  let asked: Promise<JsonRecord[] | null> | null = null;
  /** Empty without an answer. */
  return async function loadServerMemberHistory(
    memberId: string,
    nama: string,
  ): Promise<MemberHistoryLine[]> {
    asked ??= askForSales();
    const sales = await asked;
    if (!sales) asked = null;
    return (sales ?? [])
      .filter((sale) => sale.customerName === nama || sale.memberId === memberId)
      .filter(({ grandTotal }) => readWhole(grandTotal) > 0)
      .map((sale, index) => saleLine(sale, `srv-${index}`));
  };
}

async function askForSales(): Promise<JsonRecord[] | null> {
  const answer = await askInTime(ApiPath.pullSales, { method: "GET" });
  return answer.is === "taken" ? readList(readRecord(answer.data).items).map(readRecord) : null;
}

function saleLine(sale: JsonRecord, spareId: string, lang?: Lang): MemberHistoryLine {
  const { salesNum, salesDate, grandTotal, paymentMethod } = sale;
  const [n, m] = [readText(salesNum), readText(paymentMethod)];
  return {
    id: n || spareId,
    tanggal: dayOf(salesDate),
    keterangan: fill(tOf("mem_pay_line", lang), { n, m }),
    nominal: -readWhole(grandTotal),
  };
}

const dayOf = (stored: unknown) => readText(stored).slice(0, 10);
