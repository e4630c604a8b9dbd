import { getDb, initDb, type SqlValue, type Statements } from "../../base/db/database";
import type { SqlFor } from "../../base/db/sqlFor";
import { type JsonRecord, readList, readRecord, readText } from "../../base/reading";
import { listSendableRows } from "./changedRows";
import {
  hasEntryName,
  isSale,
  KR_OP_CANCEL,
  KR_OP_REFUND,
  KR_OP_VOID,
  salesNumOf,
} from "./entries";
import { whenRestored } from "./outbox";
import type { OutboxItem } from "./outboxItem";
import { nextEventNumber, recordRowChange, wasRowChangedAfter } from "./rowChanges";
import { findUnsentItems, listUnsentItems } from "./unsentItems";

/**
 * Keeps a pull from overwriting newer values of this device. A row has newer values here if it had
 * unsent changes when the pull began, or has been changed since. Changes that the backend has
 * refused usually don't count. Nothing is compared by clock: events are counted instead
 * (`rowChanges.ts`).
 */
export type PullGuard = {
  /** Call it in the transaction that stores the pulled rows. */
  compare: (tx: Statements) => Promise<OverwriteCheck>;
};

/**
 * Whether pulled values may overwrite those of the stored row with this key. After the answer true,
 * rows from pulls that began earlier can't overwrite this row any more.
 */
export type OverwriteCheck = (key: string) => boolean;

/** Records which rows of a table have unsent changes. Call it before the pull sends its request. */
export async function startPullGuard(table: GuardedTable): Promise<PullGuard> {
  const startEvent = nextEventNumber();
  await Promise.all([initDb(), whenRestored()]);
  const before = await FIND_UNSENT_KEYS[table](getDb());
  return {
    async compare(tx) {
      const newer = new Set([...before, ...(await FIND_UNSENT_KEYS[table](tx))].filter(Boolean));
      return (key) => {
        if (newer.has(key) || wasRowChangedAfter(startEvent, table, key)) return false;
        recordRowChange(table, key, startEvent);
        return true;
      };
    },
  };
}

/** Functions that return the keys of the rows with changes that still have to be sent. */
const FIND_UNSENT_KEYS = {
  ms_member: findMembers,
  /** The keys are voucher codes in upper case. */
  ms_voucher: async () => listSendableItems().flatMap(({ payload }) => listVoucherCodes(payload)),
  ms_branchmenu: findDishes,
  /** Table states aren't queued: an unsent one has no `syncDate`. */
  ms_table: async (on: Statements) => {
    const unsentRows = await on.query<{ id: string }>(
      "SELECT id FROM ms_table WHERE syncDate IS NULL",
    );
    return unsentRows.map(({ id }) => id);
  },
  /** A voucher that is returned doesn't change the sale. */
  tr_saleshead: async () =>
    listSendableItems()
      .filter((item) => !hasEntryName(["voucher-release"], item))
      .map(({ payload }) => salesNumOf(payload)),
};

export type GuardedTable = keyof typeof FIND_UNSENT_KEYS;

/**
 * Returns the unsent items that the backend hasn't refused. Also leaves out all items of a refused
 * sale.
 */
function listSendableItems(): OutboxItem[] {
  const unsent = listUnsentItems();
  const refused = unsent.filter((item) => item.isRefused && isSale(item));
  const numbers = new Set(refused.map(({ payload }) => salesNumOf(payload)));
  return unsent.filter((item) => !item.isRefused && !numbers.has(salesNumOf(item.payload)));
}

async function findMembers(on: Statements): Promise<string[]> {
  const topUps = findUnsentItems("deposit-topup").filter(({ isRefused }) => !isRefused);
  const deposits = await listSendableRows("tr_memberdeposit", on);
  const sql = "SELECT memberId AS key FROM tr_memberdeposit";
  return [
    ...topUps.map(({ payload }) => readText(payload.memberId)),
    ...(await findKeys(`${sql} WHERE id IN (SELECT value FROM json_each(?))`, deposits, on)),
  ];
}

function listVoucherCodes({ voucherCode, code, payments }: JsonRecord): string[] {
  const paymentCodes = readList(payments).map((payment) => readRecord(payment).voucherCode);
  return [voucherCode, code, ...paymentCodes].map((each) => readText(each).trim().toUpperCase());
}

/** Returns the dishes whose stock an unsent sale or void has changed. */
function findDishes(on: Statements): Promise<string[]> {
  const names = ["sale", "order-change", KR_OP_CANCEL, KR_OP_VOID, KR_OP_REFUND] as const;
  const sales = listSendableItems().filter((item) => hasEntryName(names, item));
  return findKeys(
    `SELECT DISTINCT branchId || ':' || menuId AS key
     FROM tr_salesmenu JOIN tr_saleshead USING (salesNum)
     WHERE salesNum IN (SELECT value FROM json_each(?))`,
    sales.map(({ payload }) => salesNumOf(payload)),
    on,
  );
}

async function findKeys(
  sql: SqlFor<{ key: SqlValue }>,
  ids: readonly string[],
  on: Statements,
): Promise<string[]> {
  if (ids.length === 0) return [];
  const rows = await on.query<{ key: SqlValue }>(sql, [JSON.stringify(ids)]);
  return rows.map(({ key }) => readText(key));
}
