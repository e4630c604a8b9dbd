/** Moves dishes from one stored sale to another, and changes the totals of both. */

import type { MovedDishes } from "../../backend/outbox/entries";
import { changeQueuedSale, type TransactionOutbox } from "../../backend/outbox/transactionOutbox";
import { changeUnsentItems, listUnsentItems } from "../../backend/outbox/unsentItems";
import type { SqlValue, Statements, Transaction } from "../../base/db/database";
import { insertRecords } from "../../base/db/insertRecords";
import { readId } from "../../base/reading";
import { roundHalfUp } from "../../base/rounding";
import {
  createTicketsForMovedDishes,
  loadDishProgress,
  putOnTickets,
  voidEmptyTickets,
} from "../kitchen/dishTickets";
import {
  chargeColumns,
  guestColumns,
  readCharges,
  readGuestsAndCharges,
} from "../sales/guestsAndCharges";
import { newSaleClientId, queueNoOf } from "../sales/ids";
import { type Settlement, storeSettlement } from "../sales/settlement";
import { moveLine, type SaleLineRow } from "./movedLines";
import {
  type CheckedMoveRequest,
  clientIdOf,
  type MovePlan,
  planMove,
  readSaleLineRows,
  type SaleHead,
} from "./movePlan";
import { describeMovedDishes, updateQueuedSales } from "./moveReport";

/** The result of a move. The caller reports it after the transaction. */
type WrittenMove = {
  movedIds: string[];
  orders: MovedDishes;
  clientId: string;
  at: string;
  /**
   * The message to the backend that the remaining dishes are now fully paid; null if there is
   * nothing to report.
   */
  settlement: Settlement | null;
};

export async function writeMove(
  request: CheckedMoveRequest,
  cashSessionId: number | null,
  outbox: TransactionOutbox,
  tx: Transaction,
): Promise<WrittenMove> {
  const { from, to, tableNo } = request;
  const plan = await planMove(request, tx);
  const { source, target, isWholeSale } = plan;
  const at = new Date().toISOString();
  const queue = outbox.add;

  const clientId = clientIdOf(target) || newSaleClientId();
  if (target) {
    await updateSaleRow(to, { tableNo, client_id: clientId }, tx);
  } else {
    await insertSaleRow({ salesNum: to, client_id: clientId, tableNo }, source, at, tx);
    await queue("tr_saleshead", to, "insert");
  }
  const progress = await loadDishProgress(from, tx);
  const moved = [];
  for (const { line, qty } of plan.moves) {
    const lineId = await moveLine(line, qty, { tx, to: { salesNum: to, clientId }, at, queue });
    moved.push({ lineId, progress: progress.get(line.id) });
  }
  if (isWholeSale) await moveAmounts(source, from, to, at, tx);
  else await writeDividedAmounts(plan, from, to, at, tx);
  await queue("tr_saleshead", from, "update");
  await queue("tr_saleshead", to, "update");

  if (isWholeSale) {
    for (const table of SALE_TABLES) {
      // The use of a voucher keeps its client id, because the backend only releases the voucher
      // under that id.
      const newId = table === "tr_salesvoucherusage" ? null : clientId;
      await tx.run(
        `UPDATE ${table} SET salesNum = ?, client_id = COALESCE(?, client_id), syncDate = NULL
         WHERE salesNum = ?`,
        [to, newId, from],
      );
      await queue(table, to, "update");
    }
  } else {
    // Moves the dishes on the kitchen tickets too, so that each is cooked exactly once.
    const placeOnTickets = target ? putOnTickets : createTicketsForMovedDishes;
    await placeOnTickets(moved, { salesNum: to, clientId, at }, tx);
    await voidEmptyTickets(from, at, tx);
  }
  // If the backend already has the order that gets the dishes, the queued sale keeps the moved
  // dishes. The backend gets them with that sale, and the report of the move then moves them.
  const isQueuedSaleKept = isWholeSale || readId(target?.onlineOrderId) !== null;
  if (!isQueuedSaleKept) await updateQueuedSales([from, to], tx);
  const settlement = plan.isPaidOff ? await markSaleRowPaid(from, cashSessionId, tx) : null;
  const movedIds = moved.map(({ lineId }) => lineId);
  const orders = await describeMovedDishes(request, plan, tx);
  return { movedIds, orders, clientId, at, settlement };
}

/** Tables whose rows belong to a whole sale, not to one of its lines. */
const SALE_TABLES = [
  "tr_salespayment",
  "tr_salesvoucherusage",
  "tr_salesinfo",
  "tr_platformfee",
  "tr_kitchenticket",
];

async function insertSaleRow(
  bill: Record<"salesNum" | "client_id" | "tableNo", string>,
  source: SaleHead,
  at: string,
  tx: Statements,
): Promise<void> {
  await insertRecords(tx, "tr_saleshead", [
    {
      ...bill,
      ...pickColumns(source, "branchId", "terminalId", "userId", "shiftId"),
      ...guestColumns(readGuestsAndCharges(source).guests),
      salesMode: source.salesMode || "DINE_IN",
      cashierName: source.cashierName || source.userId || "",
      queueNumber: queueNoOf(bill.salesNum),
      status: "open",
      salesDate: at,
      createdAt: at,
      updatedAt: at,
    },
  ]);
}

async function writeDividedAmounts(
  { money }: MovePlan,
  from: string,
  to: string,
  updatedAt: string,
  tx: Statements,
): Promise<void> {
  const sourceLines = await readSaleLineRows(from, tx);
  await updateSaleRow(from, { ...sumLines(sourceLines), ...money.source, updatedAt }, tx);
  const targetLines = await readSaleLineRows(to, tx);
  await updateSaleRow(to, { ...sumLines(targetLines), ...money.target, updatedAt }, tx);
}

/**
 * The columns for amounts, payments and vouchers. If a whole sale is moved, its old row gets these
 * values.
 */
const MONEY_COLUMNS = {
  subtotal: 0,
  discount: 0,
  discountName: null,
  ...chargeColumns(readCharges({})),
  grandTotal: 0,
  paidAmount: 0,
  changeAmount: 0,
  paymentMethod: null,
  paymentType: null,
  voucherCode: null,
  promotionVoucherCode: null,
  voucherAmount: 0,
  tip: 0,
  ongkir: 0,
  onlineOrderId: null,
};

/**
 * Moves the amounts and payments of a whole sale to its new number. Otherwise guests would be
 * charged again for what they have paid.
 */
async function moveAmounts(
  source: SaleHead,
  from: string,
  to: string,
  updatedAt: string,
  tx: Transaction,
): Promise<void> {
  await updateSaleRow(to, { ...pickColumns(source, ...Object.keys(MONEY_COLUMNS)), updatedAt }, tx);
  // The backend has the guests' sale under the old client id. So the old row gets a new one, for
  // the next sale under its number.
  const clientId = newSaleClientId();
  await updateSaleRow(from, { ...MONEY_COLUMNS, client_id: clientId, updatedAt }, tx);
  await tx.run("UPDATE tr_salesmenu SET client_id = ? WHERE salesNum = ?", [clientId, from]);
  // The queued sale gets the new number too. The backend's answer is stored with the sale of that
  // number.
  await changeQueuedSale(from, { salesNum: to, displayNo: to }, tx);
  tx.afterCommit(() => {
    const laterEntries = listUnsentItems().filter(({ payload }) => payload.salesNum === from);
    changeUnsentItems(laterEntries, { salesNum: to });
  });
}

/**
 * Marks the sale as paid. Returns the report for the backend; null if there is nothing to report.
 */
async function markSaleRowPaid(
  salesNum: string,
  cashSessionId: number | null,
  tx: Statements,
): Promise<Settlement | null> {
  await updateSaleRow(salesNum, { status: "paid" }, tx);
  return storeSettlement(salesNum, tx, { cashSessionId });
}

function pickColumns(row: SaleHead, ...columns: string[]): Record<string, SqlValue> {
  return Object.fromEntries(columns.map((column) => [column, row[column] ?? null]));
}

async function updateSaleRow(salesNum: string, values: SaleHead, tx: Statements): Promise<void> {
  const columns = Object.keys(values).map((column) => `${column} = ?`);
  await tx.run(`UPDATE tr_saleshead SET ${columns.join(", ")} WHERE salesNum = ?`, [
    ...Object.values(values),
    salesNum,
  ]);
}

function sumLines(lines: readonly SaleLineRow[]) {
  const sum = (amounts: number[]) => roundHalfUp(amounts.reduce((all, amount) => all + amount, 0));
  return {
    subtotal: sum(lines.map(({ subtotal }) => subtotal)),
    discount: sum(lines.map(({ discount }) => discount)),
  };
}
