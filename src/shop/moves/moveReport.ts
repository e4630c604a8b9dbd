/**
 * Prepares the report of a move for the backend, so that no dish is cooked or charged for both
 * tables.
 */

import type { MovedDishes, PayloadItem } from "../../backend/outbox/entries";
import { isSaleEntryStored } from "../../backend/outbox/storedEntries";
import { changeQueuedSale } from "../../backend/outbox/transactionOutbox";
import { findUnsentItems } from "../../backend/outbox/unsentItems";
import type { Statements, Transaction } from "../../base/db/database";
import { type JsonRecord, readId, readText } from "../../base/reading";
import { buildSalePayload } from "../sales/payload";
import { readStoredSale } from "../sales/storedOrder";
import { menuDishId } from "../voids/voidPlan";
import type { SaleLineRow } from "./movedLines";
import { type CheckedMoveRequest, type MovePlan, readSaleLineRows } from "./movePlan";

/**
 * Describes a move for the backend: the ids of both orders, if they are known, and for each dish
 * how many pieces were moved and how many each order has now.
 */
export async function describeMovedDishes(
  { from, to }: CheckedMoveRequest,
  { source, target, moves, isWholeSale }: MovePlan,
  tx: Statements,
): Promise<MovedDishes> {
  const fromOrderId = readId(source.onlineOrderId);
  const toOrderId = isWholeSale ? fromOrderId : readId(target?.onlineOrderId);
  const [left, joined] = [await readSaleLineRows(from, tx), await readSaleLineRows(to, tx)];
  const dishes = new Map(moves.map(({ line }) => [menuDishId(line), line]));
  return {
    ...(fromOrderId && { fromOrderId }),
    ...(toOrderId && { toOrderId }),
    moveLines: Array.from(dishes, ([dish, { menuId, menuName }]) => {
      const count = (lines: readonly SaleLineRow[]) =>
        lines.reduce((sum, line) => sum + (menuDishId(line) === dish ? line.qty : 0), 0);
      return {
        id: readText(menuId),
        name: readText(menuName),
        qty: moves.reduce((sum, { line, qty }) => sum + (menuDishId(line) === dish ? qty : 0), 0),
        left: count(left),
        joined: count(joined),
      };
    }),
  };
}

/**
 * Returns the report without the fields about orders and dishes, for a backend that refuses these.
 */
export const withoutOrderFields = ({
  fromOrderId,
  toOrderId,
  moveLines,
  ...move
}: JsonRecord): JsonRecord => move;

/**
 * Updates queued sales after a move, so that the backend doesn't cook or charge a dish for both
 * tables. The payments in them stay as they were.
 */
export async function updateQueuedSales(
  salesNums: readonly string[],
  tx: Transaction,
): Promise<void> {
  for (const salesNum of salesNums) {
    if (!(await isSaleEntryStored(salesNum, tx))) continue;
    const voided = listQueuedVoids(salesNum);
    const sale = { ...(await readStoredSale(salesNum, tx)), method: "" };
    // Adds the dishes whose void is queued too. Without them, the total could equal the payments
    // before the backend gets the void. The void would then refund money.
    sale.grandTotal += sumOfPrices(voided);
    const { method, payments, ts, items = [], ...sums } = buildSalePayload(sale);
    await changeQueuedSale(salesNum, { ...sums, items: [...voided, ...items] }, tx);
  }
}

/**
 * Lists the dishes of a queued sale for which a void is queued too. They must stay in the queued
 * sale, because the backend removes them when it gets the void.
 */
function listQueuedVoids(salesNum: string): PayloadItem[] {
  const voids = findUnsentItems("order-change", { salesNum, action: "void" });
  const left = new Map<string, number>();
  const lines = voids.flatMap(({ payload }) =>
    payload.action === "void" ? (payload.voidLines ?? []) : [],
  );
  for (const { id, qty } of lines) {
    left.set(id, (left.get(id) ?? 0) + qty);
  }
  const [sale] = findUnsentItems("sale", { salesNum });
  return (sale?.payload.items ?? []).flatMap((item) => {
    const qty = Math.min(item.qty, left.get(item.menuId) ?? 0);
    left.set(item.menuId, (left.get(item.menuId) ?? 0) - qty);
    return qty > 0 ? [{ ...item, qty, discount: 0 }] : [];
  });
}

/**
 * Adds up the prices of the dishes, with their extras. Entries of older app versions may lack some
 * of these fields.
 */
const sumOfPrices = (items: readonly Partial<PayloadItem>[]) =>
  items.reduce((sum, { qty = 0, price = 0, modifiers = [] }) => {
    return sum + qty * modifiers.reduce((unit, extra) => unit + extra.price, price);
  }, 0);
