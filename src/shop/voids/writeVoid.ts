/** The one transaction in which a sale, or a part of it, is taken back. */

import type { RowNotes } from "../../backend/outbox/rowNotes";
import type { Statements } from "../../base/db/database";
import { insertRecords } from "../../base/db/insertRecords";
import { isOpenSale } from "../../base/db/openSales";
import { readText } from "../../base/reading";
import { getSession } from "../../session/session";
import { findShiftId } from "../drawer/shiftLog";
import { closeEmptyTickets } from "../kitchen/dishTickets";
import type { NextOrder } from "../orders/nextOrder";
import { deleteSavedBillsOf } from "../orders/savedBills";
import { type GoneLines, matchVoided } from "../orders/soldBills";
import { writeFreed } from "../orders/tableUse";
import { readHead } from "../sales/billRecords";
import { creditDeposits } from "../sales/depositRefunds";
import { newRowId } from "../sales/ids";
import { returnToStock } from "../sales/saleLines";
import { queryHead, readSoldLines } from "../sales/storedOrder";
import { archiveVoidTrail } from "../sales/voidTrail";
import { giveBackVouchers } from "../sales/voucherReturns";
import { loadSaleToVoid } from "./saleToVoid";
import {
  menuDishId,
  planVoid,
  type SaleToVoid,
  type VoidedDish,
  type VoidLine,
  type VoidPlan,
} from "./voidPlan";

export type VoidOrder = {
  salesNum: string;
  reason: string;
  /** The user id of whoever has approved it. */
  approver?: string;
  /** undefined for the whole sale. */
  voidLines?: readonly VoidLine[];
};

/** For those who must hear of it once it is certain. */
export type WrittenVoid = {
  /** Nothing is left of the sale. */
  isFull: boolean;
  /** The same of an order that its guests were still paying. */
  endsOrder: boolean;
  /** What guests had paid of an open order covers what is left of it. */
  isPaidOff: boolean;
  /** Of an order that guests were still paying. */
  gone: GoneLines | null;
  /** Tables that have turned free. */
  freed: readonly string[];
};

/** null when there is nothing to take back here: the sale is void, or isn't one of this device. */
export async function writeVoid(
  order: VoidOrder,
  next: NextOrder | null,
  notes: RowNotes,
  tx: Statements,
): Promise<WrittenVoid | null> {
  const { salesNum, voidLines } = order;
  const sale = await loadSaleToVoid(salesNum, tx);
  if (!sale) return null;
  const at = new Date().toISOString();
  if (sale.status === "void") {
    // The backend may have said so, and no more.
    if (!voidLines) await markVoid(salesNum, at, tx);
    return null;
  }
  const plan = planVoid(sale, voidLines);
  if (voidLines && !plan.lines.some(({ taken }) => taken > 0)) {
    throw new Error(`${salesNum}: these dishes are not on it any more`);
  }
  const step = { order, sale, plan, notes, at, userId: actingUser(order.approver), tx };
  const before = (await readSoldLines(salesNum, tx)).map(({ line }) => line);
  if (voidLines) await shrinkLines(step);
  await insertCancelled(step);
  for (const { menuId, taken } of plan.lines) {
    await returnToStock(readText(menuId), taken, sale.branchId, notes, tx);
  }
  await creditDeposits(plan.deposits, { ...sale, userId: step.userId, at }, notes, tx);
  if (plan.isFull) await writeFull(step);
  else await writeRest(step);
  await insertRefund(step);
  // Of a whole sale, the row is queued when the backend can't be told at once.
  if (voidLines) await notes.add("tr_saleshead", salesNum, "update");
  const { isFull } = plan;
  // Guests who had paid have left their table to others.
  if (sale.status === "paid") {
    return { isFull, endsOrder: false, isPaidOff: false, gone: null, freed: [] };
  }
  const gone = next && (await matchVoided(salesNum, before, next, tx));
  const isPaidOff = !isFull && isCovered(sale, plan);
  return { isFull, endsOrder: isFull, isPaidOff, gone, freed: await writeFreed([sale.table], tx) };
}

type Step = {
  order: VoidOrder;
  sale: SaleToVoid;
  plan: VoidPlan;
  notes: RowNotes;
  at: string;
  userId: string | null;
  tx: Statements;
};

export function actingUser(approver = ""): string | null {
  const session = getSession();
  return approver.trim() || session?.userId?.trim() || session?.username?.trim() || null;
}

async function markVoid(salesNum: string, at: string, tx: Statements): Promise<void> {
  await tx.run(
    `UPDATE tr_saleshead SET status = 'void', grandTotal = 0, paidAmount = 0, updatedAt = ?,
       syncDate = NULL
     WHERE salesNum = ?`,
    [at, salesNum],
  );
}

async function shrinkLines({ plan, notes, tx }: Step): Promise<void> {
  for (const { id, taken, qty, discount, subtotal } of plan.lines) {
    if (taken === 0) continue;
    await tx.run(
      "UPDATE tr_salesmenu SET qty = ?, discount = ?, subtotal = ?, syncDate = NULL WHERE id = ?",
      [qty, discount, subtotal, id],
    );
    // Of a line that was divided, not every dish has each extra.
    await tx.run(
      `UPDATE tr_salesmenuextra SET qty = MIN(qty, ?), subtotal = ROUND(price * MIN(qty, ?)),
         syncDate = NULL
       WHERE salesMenuId = ?`,
      [qty, qty, id],
    );
    await notes.add("tr_salesmenu", id, "update");
  }
}

/** Whole sales name each line; of single dishes, the lines of each dish are one. */
async function insertCancelled({ order, plan, notes, at, userId, tx }: Step): Promise<void> {
  const { salesNum, reason, voidLines } = order;
  const why = voidLines
    ? { reasonId: reason, reasonNote: null }
    : { reasonId: "VOID", reasonNote: reason };
  const records = (voidLines ? joinDishes(plan.lines) : plan.lines).map((dish) => {
    const { menuId, menuName, taken: qty } = dish;
    return { id: newRowId(), salesNum, menuId, menuName, qty, ...why, userId, cancelDate: at };
  });
  await insertRecords(tx, "tr_cancelmenu", records);
  for (const { id } of records) await notes.add("tr_cancelmenu", id, "insert");
}

function joinDishes(lines: readonly VoidedDish[]): VoidedDish[] {
  const dishes = new Map<string, VoidedDish>();
  for (const line of lines) {
    if (line.taken === 0) continue;
    const menuId = menuDishId(line);
    const { taken = 0, menuName = line.menuName } = dishes.get(menuId) ?? {};
    dishes.set(menuId, { ...line, menuId, menuName, taken: taken + line.taken });
  }
  return [...dishes.values()];
}

async function writeFull({ order, sale, notes, at, userId, tx }: Step): Promise<void> {
  const { salesNum, reason: reasonId, voidLines } = order;
  if (voidLines) {
    const head = (await queryHead(salesNum, tx)) ?? {};
    const { charges } = readHead(head);
    await archiveVoidTrail({ ...head, ...charges, salesNum, reasonId, userId, voidDate: at }, tx);
  }
  await markVoid(salesNum, at, tx);
  await giveBackVouchers(salesNum, notes, tx);
  await tx.run(
    `UPDATE tr_kitchenticket SET status = 'Batal', updatedAt = ?, syncDate = NULL
     WHERE salesNum = ?`,
    [at, salesNum],
  );
  await notes.add("tr_kitchenticket", `kt-${salesNum}`, "update");
  if (sale.status === "paid") await deleteSavedBillsOf(salesNum, tx);
}

/** Of an order that nobody has paid for yet, a voucher that covers the rest is still to be used. */
const isCovered = (sale: SaleToVoid, { newTotal }: VoidPlan) =>
  sale.paid >= newTotal && (sale.paid > 0 || !isOpenSale(sale));

async function writeRest({ order, sale, plan, at, tx }: Step): Promise<void> {
  const money = Object.entries(plan.money);
  await tx.run(
    `UPDATE tr_saleshead SET ${money.map(([column]) => `${column} = ?`)}, status = ?, subtotal = ?,
       paidAmount = ?, updatedAt = ?, syncDate = NULL
     WHERE salesNum = ?`,
    [
      ...money.map(([, amount]) => amount),
      isCovered(sale, plan) ? "paid" : "open",
      plan.lines.reduce((sum, { subtotal }) => sum + subtotal, 0),
      sale.paid - plan.refund,
      at,
      order.salesNum,
    ],
  );
  await closeEmptyTickets(order.salesNum, at, tx);
}

async function insertRefund({ order, plan, at, tx }: Step): Promise<void> {
  if (plan.refund === 0) return;
  await insertRecords(tx, "tr_salespayment", [
    {
      id: newRowId(),
      salesNum: order.salesNum,
      paymentMethod: "Refund",
      amount: -plan.refund,
      tendered: 0,
      changeAmount: 0,
      refNo: order.reason || null,
      shiftId: await findShiftId(tx),
      createdAt: at,
    },
  ]);
}
