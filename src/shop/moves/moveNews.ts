/** What the backend hears of a move, so that it neither cooks nor books a dish for both tables. */

import type { MovedOrders, PayloadItem, SalePayload } from "../../backend/outbox/entries";
import { changeOwedSale, isSaleOwed } from "../../backend/outbox/owedItems";
import { findWaiting } from "../../backend/outbox/waiting";
import type { Statements } from "../../base/db/database";
import { type JsonRecord, readId, readText } from "../../base/reading";
import { buildSalePayload } from "../sales/payload";
import { readStoredSale } from "../sales/storedOrder";
import { menuDishId } from "../voids/voidPlan";
import type { BillLine } from "./movedLines";
import { type MoveOrder, type MovePlan, readLines } from "./movePlan";

/** The dishes as the backend knows them, and the orders on which it has them. */
export async function readMovedOrders(
  { from, to }: MoveOrder,
  { source, target, moves, isWholeBill }: MovePlan,
  tx: Statements,
): Promise<MovedOrders> {
  const fromOrderId = readId(source.onlineOrderId);
  const toOrderId = isWholeBill ? fromOrderId : readId(target?.onlineOrderId);
  const [left, joined] = [await readLines(from, tx), await readLines(to, tx)];
  const dishes = new Map(moves.map(({ line }) => [menuDishId(line), line]));
  return {
    ...(fromOrderId && { fromOrderId }),
    ...(toOrderId && { toOrderId }),
    moveLines: Array.from(dishes, ([dish, { menuId, menuName }]) => {
      const count = (lines: readonly BillLine[]) =>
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

/** For a backend that takes no fields beside those of the move itself. */
export const plainMove = ({ fromOrderId, toOrderId, moveLines, ...move }: JsonRecord): JsonRecord =>
  move;

export type OwedSale = { salesNum: string; change: Partial<SalePayload> };

/** A dish would otherwise be cooked, and booked, for both tables. What was paid stays as it was. */
export async function matchOwedSales(
  bills: readonly string[],
  tx: Statements,
): Promise<OwedSale[]> {
  const owed: OwedSale[] = [];
  for (const salesNum of bills) {
    if (!(await isSaleOwed(salesNum, tx))) continue;
    const voided = listUntoldVoids(salesNum);
    const sale = { ...(await readStoredSale(salesNum, tx)), method: "" };
    // If it came to what was paid by now, that would be told before the void, and the merchant would give money back.
    sale.grandTotal += sumOf(voided);
    const { method, payments, ts, items = [], ...sums } = buildSalePayload(sale);
    const change = { ...sums, items: [...voided, ...items] };
    await changeOwedSale(salesNum, change, tx);
    owed.push({ salesNum, change });
  }
  return owed;
}

/** What was taken back of a sale that waits is told after it, and taken off then. */
function listUntoldVoids(salesNum: string): PayloadItem[] {
  const voids = findWaiting("order-change", { salesNum, action: "void" });
  const left = new Map<string, number>();
  const lines = voids.flatMap(({ payload }) =>
    payload.action === "void" ? (payload.voidLines ?? []) : [],
  );
  for (const { id, qty } of lines) {
    left.set(id, (left.get(id) ?? 0) + qty);
  }
  const [sale] = findWaiting("sale", { salesNum });
  return (sale?.payload.items ?? []).flatMap((item) => {
    const qty = Math.min(item.qty, left.get(item.menuId) ?? 0);
    left.set(item.menuId, (left.get(item.menuId) ?? 0) - qty);
    return qty > 0 ? [{ ...item, qty, discount: 0 }] : [];
  });
}

/** An earlier version may have stored less of them. */
const sumOf = (items: readonly Partial<PayloadItem>[]) =>
  items.reduce((sum, { qty = 0, price = 0, modifiers = [] }) => {
    return sum + qty * modifiers.reduce((unit, extra) => unit + extra.price, price);
  }, 0);
