/**
 * Voids a sale, or some of its dishes, in the database. All changes are made in one transaction.
 */

import type { TransactionOutbox } from "../../backend/outbox/transactionOutbox";
import type { Statements, Transaction } from "../../base/db/database";
import { insertRecords } from "../../base/db/insertRecords";
import { isOpenSale } from "../../base/db/openSales";
import { readText } from "../../base/reading";
import { getSession } from "../../session/session";
import { findOpenShiftId } from "../drawer/shiftLog";
import { voidEmptyTickets } from "../kitchen/dishTickets";
import { type RemovedLines, updateBillAfterVoid } from "../orders/billsOfSales";
import type { FollowUpOrder } from "../orders/followUpOrder";
import { deleteSavedBillsWithNumber } from "../orders/savedBills";
import { freeTablesInTransaction } from "../orders/tableUse";
import { creditDeposits } from "../sales/depositRefunds";
import { readGuestsAndCharges } from "../sales/guestsAndCharges";
import { newRowId } from "../sales/ids";
import { returnToStock } from "../sales/saleLines";
import { querySaleHead, readSoldLines } from "../sales/storedOrder";
import { archiveVoidTrail } from "../sales/voidTrail";
import { returnVouchersOfSale } from "../sales/voucherReturns";
import { type ChosenSale, loadChosenSale } from "./saleToVoid";
import {
  type LineAfterVoid,
  menuDishId,
  planVoid,
  type SaleToVoid,
  type VoidLine,
  type VoidPlan,
} from "./voidPlan";

export type VoidInput = ChosenSale & {
  reason: string;
  /** The user id of the supervisor who has approved the void. */
  approver?: string;
  /** The dishes to void; undefined for the whole sale. */
  voidLines?: readonly VoidLine[];
};

/**
 * The result of a void. The caller uses it after the transaction, to update the open bill, the
 * kitchen and the tables.
 */
export type WrittenVoid = {
  /** Whether no dish is left, so that the sale is void. */
  isFull: boolean;
  /** Whether the sale is void and wasn't fully paid before. */
  endsOrder: boolean;
  /** Whether the sale wasn't fully paid before, and its payments now cover the remaining dishes. */
  isPaidOff: boolean;
  /** The voided lines; null if the sale was fully paid before. */
  removed: RemovedLines | null;
  /** The tables that the void has freed. */
  freed: readonly string[];
};

/**
 * Voids the sale, or the dishes in `order.voidLines`. Returns null if the sale isn't stored on this
 * device, and "wasVoid" if the whole sale was already void. Rejects if none of the dishes is on the
 * sale any more.
 */
export async function writeVoid(
  order: VoidInput,
  followUpOrder: FollowUpOrder | null,
  outbox: TransactionOutbox,
  tx: Transaction,
): Promise<WrittenVoid | "wasVoid" | null> {
  const { salesNum, voidLines } = order;
  const sale = await loadChosenSale(order, tx);
  if (!sale) return null;
  const at = new Date().toISOString();
  const isVoid = sale.status === "void";
  if (isVoid && !voidLines) {
    // If a live message has made the sale void, only its status was changed. This sets its amounts
    // to 0.
    await markVoid(salesNum, at, tx);
    return "wasVoid";
  }
  const plan = planVoid(sale, voidLines);
  if (voidLines && (isVoid || !plan.lines.some(({ taken }) => taken > 0))) {
    throw new Error(`${salesNum}: these dishes are not on it any more`);
  }
  const context = {
    order,
    sale,
    plan,
    outbox,
    at,
    userId: getApproverOrUserId(order.approver),
    tx,
  };
  const before = (await readSoldLines(salesNum, tx)).map(({ line }) => line);
  if (voidLines) await reduceLines(context);
  await insertCancelledDishes(context);
  for (const { menuId, taken } of plan.lines) {
    await returnToStock(readText(menuId), taken, sale.branchId, outbox, tx);
  }
  await creditDeposits(plan.deposits, { ...sale, userId: context.userId, at }, outbox, tx);
  if (plan.isFull) await writeWholeVoid(context);
  else await writePartialVoid(context);
  await insertRefund(context);
  // If the sale is voided as a whole, its row is queued later, and only if the backend doesn't
  // accept the void immediately.
  if (voidLines) await outbox.add("tr_saleshead", salesNum, "update");
  const { isFull } = plan;
  // Guests who had paid may have left, and others may sit at their table by now. So the table's
  // state isn't changed.
  if (sale.status === "paid") {
    return { isFull, endsOrder: false, isPaidOff: false, removed: null, freed: [] };
  }
  const removed = followUpOrder && (await updateBillAfterVoid(salesNum, before, followUpOrder, tx));
  const isPaidOff = !isFull && isCovered(sale, plan);
  return {
    isFull,
    endsOrder: isFull,
    isPaidOff,
    removed,
    freed: await freeTablesInTransaction([sale.table], tx),
  };
}

type VoidContext = {
  order: VoidInput;
  sale: SaleToVoid;
  plan: VoidPlan;
  outbox: TransactionOutbox;
  at: string;
  userId: string | null;
  tx: Statements;
};

export function getApproverOrUserId(approver = ""): string | null {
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

async function reduceLines({ plan, outbox, tx }: VoidContext): Promise<void> {
  for (const { id, taken, qty, discount, subtotal } of plan.lines) {
    if (taken === 0) continue;
    await tx.run(
      "UPDATE tr_salesmenu SET qty = ?, discount = ?, subtotal = ?, syncDate = NULL WHERE id = ?",
      [qty, discount, subtotal, id],
    );
    // If the line was divided before, some of its pieces may lack an extra. So the number of extras
    // is only limited to the number of pieces.
    await tx.run(
      `UPDATE tr_salesmenuextra SET qty = MIN(qty, ?), subtotal = ROUND(price * MIN(qty, ?)),
         syncDate = NULL
       WHERE salesMenuId = ?`,
      [qty, qty, id],
    );
    await outbox.add("tr_salesmenu", id, "update");
  }
}

/**
 * Records the voided dishes. A void of the whole sale writes a row for each line, any other void a
 * row for each dish.
 */
async function insertCancelledDishes({
  order,
  plan,
  outbox,
  at,
  userId,
  tx,
}: VoidContext): Promise<void> {
  const { salesNum, reason, voidLines } = order;
  const reasonColumns = voidLines
    ? { reasonId: reason, reasonNote: null }
    : { reasonId: "VOID", reasonNote: reason };
  const records = (voidLines ? sumByDish(plan.lines) : plan.lines).map((dish) => {
    const { menuId, menuName, taken: qty } = dish;
    return {
      id: newRowId(),
      salesNum,
      menuId,
      menuName,
      qty,
      ...reasonColumns,
      userId,
      cancelDate: at,
    };
  });
  await insertRecords(tx, "tr_cancelmenu", records);
  for (const { id } of records) await outbox.add("tr_cancelmenu", id, "insert");
}

function sumByDish(lines: readonly LineAfterVoid[]): LineAfterVoid[] {
  const dishes = new Map<string, LineAfterVoid>();
  for (const line of lines) {
    if (line.taken === 0) continue;
    const menuId = menuDishId(line);
    const { taken = 0, menuName = line.menuName } = dishes.get(menuId) ?? {};
    dishes.set(menuId, { ...line, menuId, menuName, taken: taken + line.taken });
  }
  return [...dishes.values()];
}

async function writeWholeVoid({ order, sale, outbox, at, userId, tx }: VoidContext): Promise<void> {
  const { salesNum, reason: reasonId, voidLines } = order;
  if (voidLines) {
    const head = (await querySaleHead(salesNum, tx)) ?? {};
    const { charges } = readGuestsAndCharges(head);
    await archiveVoidTrail({ ...head, ...charges, salesNum, reasonId, userId, voidDate: at }, tx);
  }
  await markVoid(salesNum, at, tx);
  await returnVouchersOfSale(salesNum, outbox, tx);
  await tx.run(
    `UPDATE tr_kitchenticket SET status = 'Batal', updatedAt = ?, syncDate = NULL
     WHERE salesNum = ?`,
    [at, salesNum],
  );
  await outbox.add("tr_kitchenticket", `kt-${salesNum}`, "update");
  if (sale.status === "paid") await deleteSavedBillsWithNumber(salesNum, tx);
}

/**
 * Whether the payments cover the remaining dishes. False for an open sale without any payment, even
 * if a voucher covers the dishes: the voucher still has to be used up.
 */
const isCovered = (sale: SaleToVoid, { newTotal }: VoidPlan) =>
  sale.paid >= newTotal && (sale.paid > 0 || !isOpenSale(sale));

async function writePartialVoid({ order, sale, plan, at, tx }: VoidContext): Promise<void> {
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
  await voidEmptyTickets(order.salesNum, at, tx);
}

async function insertRefund({ order, plan, at, tx }: VoidContext): Promise<void> {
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
      shiftId: await findOpenShiftId(tx),
      createdAt: at,
    },
  ]);
}
