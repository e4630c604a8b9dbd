import { createTransactionOutbox } from "../../backend/outbox/transactionOutbox";
import { type Statements, type Transaction, withPullTransaction } from "../../base/db/database";
import { insertRecords } from "../../base/db/insertRecords";
import { type JsonRecord, readCount, readList, readRecord, readText } from "../../base/reading";
import { voidEmptyTickets } from "../../shop/kitchen/dishTickets";
import { mapPayMethodToBe } from "../../shop/sales/backendMethod";
import { newRowId } from "../../shop/sales/ids";
import { normalizeMethod } from "../../shop/sales/saleNames";
import { OTHER_TILL_SHIFT_ID } from "../../shop/sales/salePayments";
import { returnVouchersOfSale } from "../../shop/sales/voucherReturns";
import { loadSaleToVoid } from "../../shop/voids/saleToVoid";
import {
  hasRefund,
  menuDishId,
  planVoid,
  type SaleToVoid,
  type SoldDish,
  type VoidLine,
} from "../../shop/voids/voidPlan";
import {
  haveSameKind,
  listPaymentMethods,
  METHODS_FOR_CORRECTION,
  paymentKindOf,
  writePaymentMethod,
} from "../../shop/voids/writePaymentMethod";
import { toColumnNumber } from "./columnValues";
import { pulledClientIdOf, saleStatusOf } from "./pulledSale";

/**
 * Takes over what another till has changed in a sale that was made or changed on this till: a void,
 * refunded dishes or a corrected payment method. Everything else stays as it is stored here. The
 * cash of these refunds came from the other till's drawer.
 */
export async function applyRemoteSaleChanges(
  row: JsonRecord,
  { tx, syncDate }: { tx: Transaction; syncDate: string },
): Promise<void> {
  const salesNum = await findSale(row, tx);
  const sale = salesNum && (await loadSaleToVoid(salesNum, tx));
  if (!sale) return;
  const update = { row, sale, tx, syncDate };
  const status = saleStatusOf(row, hasRefund(sale) || isPartLeft(row, sale));
  if (status === "void") return applyRemoteVoid(update);
  if (status !== "paid" || sale.status !== "paid") return;
  await applyRemoteRefunds(update);
  await applyRemotePayMethod(update);
}

/** Whether the backend still has some of the dishes, but not all, and a lower total. */
function isPartLeft(row: JsonRecord, sale: SaleToVoid): boolean {
  const items = readList(row.items).map(readRecord);
  const isLower = toColumnNumber(row.grandTotal, sale.total) < sale.total;
  return isLower && items.length > 0 && findRefundedDishes(sale, items).taken.length > 0;
}

type SaleUpdate = { row: JsonRecord; sale: SaleToVoid; tx: Transaction; syncDate: string };

/**
 * Finds the stored sale for a row of the answer. Its number may differ in the backend, because
 * another sale had the number there. Returns undefined if no single sale matches.
 */
async function findSale(row: JsonRecord, tx: Statements): Promise<string | undefined> {
  const sales = await tx.query<{ salesNum: string; client_id: string | null }>(
    "SELECT salesNum, client_id FROM tr_saleshead WHERE client_id = ?1 OR salesNum = ?2",
    [pulledClientIdOf(row), readText(row.salesNum)],
  );
  const [sale, other] = sales;
  const isSame = !other && (sale?.client_id === pulledClientIdOf(row) || !hasClientId(row));
  return isSame ? sale?.salesNum : undefined;
}

const hasClientId = (row: JsonRecord) => pulledClientIdOf(row) !== readText(row.salesNum);

/**
 * Stores that another till has voided the sale. Call it if the backend's order history says so: its
 * list of sales may have no status.
 */
export const storeRemoteVoid = (salesNum: string): Promise<void> =>
  withPullTransaction(async (tx) => {
    const sale = await loadSaleToVoid(salesNum, tx);
    if (sale) await applyRemoteVoid({ sale, tx, syncDate: new Date().toISOString() });
  });

async function applyRemoteVoid({ sale, tx, syncDate }: Omit<SaleUpdate, "row">): Promise<void> {
  // The status may already be "void" from a live message that had no amounts.
  const isStillSold = sale.status === "paid" || (sale.status === "void" && sale.total > 0);
  if (!isStillSold) return;
  // That message has already returned the vouchers.
  if (sale.status !== "void")
    await returnVouchersOfSale(sale.salesNum, createTransactionOutbox(tx), tx);
  await insertRefundByOtherTill(sale, sale.paid, tx, syncDate);
  // Without an `updatedAt`, the next pull could make the sale a paid one again.
  await tx.run(
    `UPDATE tr_saleshead SET status = 'void', grandTotal = 0, paidAmount = 0,
       updatedAt = COALESCE(updatedAt, ?) WHERE salesNum = ?`,
    [syncDate, sale.salesNum],
  );
}

async function applyRemoteRefunds({ row, sale, tx, syncDate }: SaleUpdate): Promise<void> {
  const sentTotal = toColumnNumber(row.grandTotal, sale.total);
  const paid = toColumnNumber(row.paidAmount) - toColumnNumber(row.changeAmount);
  const movedDishSql = "SELECT 1 FROM tr_salesmenu WHERE salesNum = ? AND ticketId IS NOT NULL";
  const hasMovedDishes = (await tx.queryFirst(movedDishSql, [sale.salesNum])) !== null;
  // A dish that was moved from another table may have joined this sale without the backend knowing.
  // As long as the backend's paid amount still includes the dish, it wasn't refunded. For other
  // sales only the total counts, because some backends leave the paid amount as it was after a
  // refund.
  const backendTotal = hasMovedDishes ? Math.max(sentTotal, paid) : sentTotal;
  const cancelledDishSql = "SELECT 1 FROM tr_cancelmenu WHERE salesNum = ?";
  const hasCancelledDishes = (await tx.queryFirst(cancelledDishSql, [sale.salesNum])) !== null;
  // Some answers leave the dishes out.
  if (readList(row.items).length === 0) return;
  if (backendTotal >= sale.total || (hasCancelledDishes && hasMovedDishes)) return;
  const { taken, hasOthers } = findRefundedDishes(sale, readList(row.items).map(readRecord));
  // The backend doesn't know the ids of custom dishes. So after a refund here, it may have removed
  // another custom dish than this till.
  const isMixedUp = ({ id }: VoidLine) =>
    hasCancelledDishes && hasOthers && id.startsWith("custom-");
  const refundedDishes = taken.filter((piece) => !isMixedUp(piece));
  if (refundedDishes.length === 0) return;
  const { lines, newTotal } = planVoid(sale, refundedDishes);
  // After a refund on this till, the backend's total may differ from this till's by extras and
  // discounts.
  const total = hasCancelledDishes ? newTotal : backendTotal;
  for (const { id, taken, qty, discount, subtotal } of lines) {
    if (taken === 0) continue;
    const sql = "UPDATE tr_salesmenu SET qty = ?, discount = ?, subtotal = ? WHERE id = ?";
    await tx.run(sql, [qty, discount, subtotal, id]);
    await tx.run(
      `UPDATE tr_salesmenuextra SET qty = MIN(qty, ?1), subtotal = ROUND(price * MIN(qty, ?1))
       WHERE salesMenuId = ?2`,
      [qty, id],
    );
  }
  await voidEmptyTickets(sale.salesNum, syncDate, tx);
  const refund = Math.max(0, sale.paid - total);
  await insertRefundByOtherTill(sale, refund, tx, syncDate);
  await tx.run(
    `UPDATE tr_saleshead SET subtotal = ?, tax = ROUND(tax * ?), grandTotal = ?, paidAmount = ?
     WHERE salesNum = ?`,
    [
      sumOf(lines),
      sumOf(lines) / (sumOf(sale.lines) || 1),
      total,
      sale.paid - refund,
      sale.salesNum,
    ],
  );
}

const sumOf = (lines: readonly { subtotal: number }[]) =>
  lines.reduce((sum, { subtotal }) => sum + subtotal, 0);

/**
 * Compares the sold dishes with those of the backend. `taken`: the dishes that are missing there.
 * `hasOthers`: the backend has dishes that aren't in this sale. The backend knows custom dishes
 * only by name, so two with the same name can't be told apart.
 */
function findRefundedDishes({ lines }: SaleToVoid, items: readonly JsonRecord[]) {
  const backendDishes = items.map((item) => ({
    ...item,
    qty: readCount(toColumnNumber(item.qty, 1)),
  }));
  const taken = lines.flatMap((line): VoidLine[] => {
    let missingQty = readCount(line.qty);
    for (const item of backendDishes) {
      if (!isDish(line, item)) continue;
      const matchingQty = Math.min(missingQty, item.qty);
      missingQty -= matchingQty;
      item.qty -= matchingQty;
    }
    return missingQty > 0 ? [{ id: menuDishId(line), qty: missingQty }] : [];
  });
  return { taken, hasOthers: backendDishes.some(({ qty }) => qty > 0) };
}

const isDish = (line: SoldDish, { menuId, name }: JsonRecord) =>
  readText(menuId) === menuDishId(line) || readText(name) === line.menuName;

/**
 * Takes over a payment method that was corrected in the backend. It counts as a correction only if
 * it differs from the method that the backend had before: a backend that has ignored this till's
 * correction still sends the old one. If the backend's earlier method isn't known, nothing is taken
 * over.
 */
async function applyRemotePayMethod({ row, sale, tx, syncDate }: SaleUpdate): Promise<void> {
  const method = readText(row.paymentMethod);
  const isSupportedMethod =
    mapPayMethodToBe(method) || METHODS_FOR_CORRECTION.includes(normalizeMethod(method));
  const paid = listPaymentMethods(sale);
  const [here = ""] = paid;
  if (!isSupportedMethod || !haveSameKind([method]) || !haveSameKind(paid)) return;
  const head = await tx.queryFirst<{ methodThere: string | null }>(
    "SELECT methodThere FROM tr_saleshead WHERE salesNum = ?",
    [sale.salesNum],
  );
  if (head?.methodThere === "") {
    const sql = "UPDATE tr_saleshead SET methodThere = ? WHERE salesNum = ?";
    await tx.run(sql, [method, sale.salesNum]);
    return;
  }
  const earlierMethod = head?.methodThere ?? (mapPayMethodToBe(here) && here);
  if (!earlierMethod || paymentKindOf(method) === paymentKindOf(earlierMethod)) return;
  // Keeps the more exact name of this till: "EDC BCA" instead of the backend's "card".
  const name = paymentKindOf(method) === paymentKindOf(here) ? here : method;
  await writePaymentMethod(sale, { method: name, methodThere: method, syncDate }, tx);
}

async function insertRefundByOtherTill(
  { salesNum }: SaleToVoid,
  amount: number,
  tx: Statements,
  syncDate: string,
): Promise<void> {
  if (amount === 0) return;
  const refund = { paymentMethod: "Refund", amount: -amount, shiftId: OTHER_TILL_SHIFT_ID };
  await insertRecords(tx, "tr_salespayment", [
    { id: newRowId(), salesNum, ...refund, createdAt: syncDate, syncDate },
  ]);
}
