import { getDb, initDb, type SqlValue, type Statements } from "../../base/db/database";
import { type JsonRecord, readList, readRecord, readText } from "../../base/reading";
import { listRowsOnTheirWay } from "./changedRows";
import { countEvent, noteChange, wasChangedAfter } from "./changesHere";
import { isOneOf, isSale, KR_OP_CANCEL, KR_OP_REFUND, KR_OP_VOID, salesNumOf } from "./entries";
import { whenRestored } from "./outbox";
import type { OutboxItem } from "./outboxItem";
import { findWaiting, listWaiting } from "./waiting";

/**
 * What the backend says of a row holds here, unless something about that very row still waits to be sent, or was
 * sent after the backend was asked. What it has refused for good holds nothing back. No clock decides: a question is
 * asked and answered within one run of the app.
 */
export type Question = {
  /** To be called in the transaction that writes the answer. */
  compare: (tx: Statements) => Promise<TakesOver>;
};

/** Whether the answer holds for a row. From then on, that to an earlier question doesn't. */
export type TakesOver = (key: string) => boolean;

/** To be called before the backend is asked about rows of that table. */
export async function beginQuestion(table: TableWithNews): Promise<Question> {
  const asked = countEvent();
  await Promise.all([initDb(), whenRestored()]);
  const before = await FIND[table](getDb());
  return {
    async compare(tx) {
      const newer = new Set([...before, ...(await FIND[table](tx))].filter(Boolean));
      return (key) => {
        if (newer.has(key) || wasChangedAfter(asked, table, key)) return false;
        noteChange(table, key, asked);
        return true;
      };
    },
  };
}

/** The keys of the rows about which something waits. */
const FIND = {
  ms_member: findMembers,
  /** By their codes, in capitals. */
  ms_voucher: async () => listNews().flatMap(({ payload }) => codesIn(payload)),
  ms_branchmenu: findDishes,
  /** Their states are told without a queue: what hasn't been told bears no time. */
  ms_table: async (on: Statements) => {
    const untold = await on.query<{ id: string }>("SELECT id FROM ms_table WHERE syncDate IS NULL");
    return untold.map(({ id }) => id);
  },
  tr_saleshead: async () => listNews().map(({ payload }) => salesNumOf(payload)),
};

export type TableWithNews = keyof typeof FIND;

/** What the backend refuses is no news to it, nor is what waits behind a refused sale. */
function listNews(): OutboxItem[] {
  const waiting = listWaiting();
  const refused = waiting.filter((item) => item.isRefused && isSale(item));
  const numbers = new Set(refused.map(({ payload }) => salesNumOf(payload)));
  return waiting.filter((item) => !item.isRefused && !numbers.has(salesNumOf(item.payload)));
}

async function findMembers(on: Statements): Promise<string[]> {
  const topUps = findWaiting("deposit-topup").filter(({ isRefused }) => !isRefused);
  const deposits = await listRowsOnTheirWay("tr_memberdeposit", on);
  const sql = "SELECT memberId AS key FROM tr_memberdeposit";
  return [
    ...topUps.map(({ payload }) => readText(payload.memberId)),
    ...(await findKeys(`${sql} WHERE id IN (SELECT value FROM json_each(?))`, deposits, on)),
  ];
}

function codesIn({ voucherCode, code, payments }: JsonRecord): string[] {
  const paidWith = readList(payments).map((payment) => readRecord(payment).voucherCode);
  return [voucherCode, code, ...paidWith].map((each) => readText(each).trim().toUpperCase());
}

/** A sale takes them from the stock, and its void gives them back. */
function findDishes(on: Statements): Promise<string[]> {
  const names = ["sale", "order-change", KR_OP_CANCEL, KR_OP_VOID, KR_OP_REFUND] as const;
  const sales = listNews().filter((item) => isOneOf(names, item));
  return findKeys(
    `SELECT DISTINCT branchId || ':' || menuId AS key
     FROM tr_salesmenu JOIN tr_saleshead USING (salesNum)
     WHERE salesNum IN (SELECT value FROM json_each(?))`,
    sales.map(({ payload }) => salesNumOf(payload)),
    on,
  );
}

async function findKeys(sql: string, among: readonly string[], on: Statements): Promise<string[]> {
  if (among.length === 0) return [];
  const rows = await on.query<{ key: SqlValue }>(sql, [JSON.stringify(among)]);
  return rows.map(({ key }) => readText(key));
}
