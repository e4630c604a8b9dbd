/** Looks up sales that are saved already. */

import {
  getDb,
  initDb,
  query,
  queryFirst,
  run,
  type SqlValue,
  type Statements,
} from "../../base/db/database";
import { OPEN_SALE_CONDITION } from "../../base/db/openSales";
import { logAndReturn, logIfItFails } from "../../base/failures";
import { readCount, readText } from "../../base/reading";
import type { TypedFees } from "./guestsAndCharges";
import { newSaleClientId } from "./ids";
import { type PartlyPaidOrder, readPartlyPaidOrder } from "./partlyPaidOrder";

type Head = Record<"client_id" | "tip", SqlValue>;

async function readHead(salesNum: string): Promise<Head | null> {
  const number = salesNum.trim();
  if (number === "") return null;
  await initDb();
  return queryFirst<Head>("SELECT client_id, tip FROM tr_saleshead WHERE salesNum = ?", [number]);
}

/**
 * Whether a sale with this number is saved. Rejects if the database can't be read: otherwise a
 * saved sale would be taken for a new order.
 */
export async function saleHeadExists(salesNum: string): Promise<boolean> {
  return (await readHead(salesNum)) !== null;
}

/**
 * A sale that isn't fully paid. `pieces`: the number of its dishes. `paid`: what guests have paid
 * of `total`.
 */
export type OpenSale = TypedFees &
  Record<"pieces" | "subtotal" | "total" | "paid", number> & {
    /** The code of the voucher on the sale; empty if there is none. */
    voucherCode: string;
    salesMode: string;
    /**
     * The order's dishes, voucher and typed fees that are stored in the sale. Missing before the
     * first payment, and if the sale has no dishes left.
     */
    sold?: PartlyPaidOrder;
  };

/**
 * Adds `sold` to the partly paid sales in the list: their stored dishes, voucher and typed fees.
 * A sale without dishes doesn't get it.
 */
export async function withPartlyPaidOrders<S extends OpenSale & { salesNum: string | null }>(
  sales: readonly S[],
  on: Statements,
): Promise<S[]> {
  const all: S[] = [];
  for (const sale of sales) {
    const sold = sale.paid > 0 ? await readPartlyPaidOrder(sale.salesNum ?? "", on) : null;
    all.push(sold && sold.lines.length > 0 ? { ...sale, sold } : sale);
  }
  return all;
}

const SQL_OF_FIELDS: Readonly<Record<Exclude<keyof OpenSale, "sold">, string>> = {
  subtotal: "COALESCE(subtotal, 0)",
  total: "COALESCE(grandTotal, 0)",
  paid: "COALESCE(paidAmount, 0)",
  voucherCode: "COALESCE(voucherCode, '')",
  salesMode: "COALESCE(salesMode, '')",
  ongkir: "COALESCE(ongkir, 0)",
  pieces: `(SELECT COALESCE(SUM(qty), 0) FROM tr_salesmenu AS line
    WHERE line.salesNum = head.salesNum)`,
};

/** The columns of an `OpenSale` in SQL. The query must call the table `tr_saleshead` "head". */
export const OPEN_SALE_COLUMNS = Object.entries(SQL_OF_FIELDS)
  .map(([name, sql]) => `${sql} AS ${name}`)
  .join(", ");

/**
 * Finds the sales with these numbers that are neither paid nor void, by number. Within a
 * transaction, pass its handle.
 */
export async function findOpenSales(
  numbers: readonly string[],
  tx?: Statements,
): Promise<ReadonlyMap<string, OpenSale>> {
  if (!tx) await initDb();
  const on = tx ?? getDb();
  const rows = await on.all<{ salesNum: string } & OpenSale>(
    `SELECT salesNum, ${OPEN_SALE_COLUMNS} FROM tr_saleshead AS head WHERE ${OPEN_SALE_CONDITION}
       AND salesNum IN (SELECT value FROM json_each(?))`,
    [JSON.stringify(numbers.filter(Boolean))],
  );
  return new Map(
    (await withPartlyPaidOrders(rows, on)).map(({ salesNum, ...sale }) => [salesNum, sale]),
  );
}

/**
 * Finds a sale that is neither paid nor void. Returns undefined if there is none, as for a new
 * order, which has no number yet.
 */
export async function findOpenSale(salesNum: string): Promise<OpenSale | undefined> {
  return salesNum ? (await findOpenSales([salesNum])).get(salesNum) : undefined;
}

export async function getSaleClientId(salesNum: string): Promise<string | null> {
  return readText((await readHead(salesNum).catch(() => null))?.client_id).trim() || null;
}

export async function getSaleTip(salesNum: string): Promise<number> {
  return readCount((await readHead(salesNum).catch(() => null))?.tip);
}

/** Gives a client id to every sale that has none. Returns the number of changed sales. */
export async function backfillSaleClientIds(): Promise<number> {
  let count = 0;
  await logIfItFails("add the ids to older sales", async () => {
    await initDb();
    const sales = await query<{ salesNum: string | null }>(
      "SELECT salesNum FROM tr_saleshead WHERE client_id IS NULL",
    );
    for (const { salesNum } of sales) {
      if (salesNum?.trim()) count += await addClientId(salesNum);
    }
  });
  return count;
}

async function addClientId(salesNum: string): Promise<number> {
  const { changes } = await run(
    "UPDATE tr_saleshead SET client_id = ? WHERE salesNum = ? AND client_id IS NULL",
    [newSaleClientId(), salesNum],
  ).catch(logAndReturn("add the id to an older sale", { changes: 0 }));
  return changes;
}
