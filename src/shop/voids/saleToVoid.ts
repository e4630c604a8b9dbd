import { getDb, initDb, type SqlValue } from "../../base/db/database";
import { readCount, readNumber, readText, readWhole } from "../../base/reading";
import { parseStoredTime } from "../../base/time/zone";
import { listDepositPayments } from "../sales/depositRefunds";
import { CHARGE_COLUMNS, readGuestsAndCharges } from "../sales/guestsAndCharges";
import { countPaymentTimes, listPayments } from "../sales/salePayments";
import type { SaleToVoid, SoldDish } from "./voidPlan";

type Head = Record<
  "status" | "salesDate" | "branchId" | "tableNo" | "memberId" | "voucherCode",
  string | null
> & {
  voucherAmount: SqlValue;
  grandTotal: SqlValue;
};

type LineRow = Record<"id" | "menuId" | "menuName" | "note", string | null> &
  Record<"qty" | "price" | "discount" | "subtotal", SqlValue>;

/**
 * Loads a stored sale with its payments and refunds. Returns null if it isn't stored on this
 * device. Rejects if the database fails. Inside a transaction, pass its handle as `on`.
 */
export async function loadSaleToVoid(salesNum: string, on = getDb()): Promise<SaleToVoid | null> {
  await initDb();
  const head = await on.queryFirst<Head>(
    `SELECT status, salesDate, branchId, tableNo, memberId, grandTotal, voucherCode, voucherAmount,
       ${Object.values(CHARGE_COLUMNS)} FROM tr_saleshead WHERE salesNum = ?`,
    [salesNum],
  );
  if (!head) return null;
  const lines = await on.query<LineRow>(
    `SELECT id, menuId, menuName, qty, price, discount, subtotal, note FROM tr_salesmenu
     WHERE salesNum = ? ORDER BY rowid`,
    [salesNum],
  );
  const tenders = await listPayments(salesNum, on);
  const headMember = readText(head.memberId).trim();
  const soldAt = parseStoredTime(readText(head.salesDate));
  return {
    salesNum,
    status: readText(head.status),
    ...(soldAt && { soldAt }),
    branchId: readText(head.branchId),
    table: readText(head.tableNo).trim(),
    total: readCount(head.grandTotal),
    charges: readGuestsAndCharges(head).charges,
    lines: lines.map(toSoldDish),
    paid: readCount(tenders.reduce((sum, { amount }) => sum + amount, 0)),
    tenders,
    visits: await countPaymentTimes(salesNum, on),
    voucherCode: readCount(head.voucherAmount) > 0 ? readText(head.voucherCode).trim() : "",
    deposits: await listDepositPayments(salesNum, headMember, tenders, on),
  };
}

/**
 * A sale that the user has chosen. `soldAt`: its time. If it is missing, any sale with the number
 * counts as the chosen one.
 */
export type ChosenSale = { salesNum: string; soldAt?: number | undefined };

/**
 * Whether the stored sale isn't the one that was sold at `soldAt`, but another one that has its
 * number by now. A backend may number its orders anew each day, and a pull then replaces
 * yesterday's sale.
 */
export const isOtherSale = (stored: SaleToVoid, soldAt: ChosenSale["soldAt"]): boolean =>
  Boolean(soldAt) && stored.soldAt !== soldAt;

/** Loads the chosen sale. Rejects if another sale has its number by now. */
export async function loadChosenSale(
  { salesNum, soldAt }: ChosenSale,
  on = getDb(),
): Promise<SaleToVoid | null> {
  const sale = await loadSaleToVoid(salesNum, on);
  if (sale && isOtherSale(sale, soldAt))
    throw new Error(`${salesNum}: another sale has this number now`);
  return sale;
}

function toSoldDish({ id, menuId, menuName, note, ...figures }: LineRow): SoldDish {
  const qty = readNumber(figures.qty) || 0;
  const price = readWhole(figures.price);
  const subtotal = figures.subtotal ?? readCount(price) * readCount(qty);
  return {
    id: readText(id),
    menuId,
    menuName,
    qty,
    price,
    discount: readCount(figures.discount),
    subtotal: readCount(subtotal),
    note: readText(note),
  };
}
