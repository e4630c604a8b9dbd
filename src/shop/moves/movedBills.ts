/** The two bills between which guests take something along, and what is written to both. */

import type { MovedOrders } from "../../backend/outbox/entries";
import { changeOwedSale } from "../../backend/outbox/owedItems";
import type { RowNotes } from "../../backend/outbox/rowNotes";
import type { SqlValue, Statements } from "../../base/db/database";
import { insertRecords } from "../../base/db/insertRecords";
import { readId } from "../../base/reading";
import { roundHalfUp } from "../../base/rounding";
import { beginTickets, closeEmptyTickets, joinTickets, readProgress } from "../kitchen/dishTickets";
import { chargeColumns, guestColumns, readCharges, readHead } from "../sales/billRecords";
import { newSaleClientId, queueNoOf } from "../sales/ids";
import { oweSettlement, type Settlement } from "../sales/settlement";
import { type BillLine, moveLine } from "./movedLines";
import { matchOwedSales, type OwedSale, readMovedOrders } from "./moveNews";
import {
  type Bill,
  clientIdOf,
  type MoveOrder,
  type MovePlan,
  planMove,
  readLines,
} from "./movePlan";

/** What has been written, for those who must hear of it once it is certain. */
type WrittenMove = {
  movedIds: string[];
  orders: MovedOrders;
  clientId: string;
  at: string;
  /** The other bill is the first one under a new number. */
  isWholeBill: boolean;
  /** Sales of which the backend hasn't heard yet, as it is to hear of them now. */
  owedSales: OwedSale[];
  /** Of the first bill, when what is left on it has been paid before. */
  settlement: Settlement | null;
};

export async function writeMove(
  order: MoveOrder,
  cashSessionId: number | null,
  notes: RowNotes,
  tx: Statements,
): Promise<WrittenMove> {
  const { from, to, tableNo } = order;
  const plan = await planMove(order, tx);
  const { source, target, isWholeBill } = plan;
  const at = new Date().toISOString();
  const queue = notes.add;

  const clientId = clientIdOf(target) || newSaleClientId();
  if (target) {
    await updateBill(to, { tableNo, client_id: clientId }, tx);
  } else {
    await openBill({ salesNum: to, client_id: clientId, tableNo }, source, at, tx);
    await queue("tr_saleshead", to, "insert");
  }
  const progress = await readProgress(from, tx);
  const moved = [];
  for (const { line, qty } of plan.moves) {
    const lineId = await moveLine(line, qty, { tx, to: { salesNum: to, clientId }, at, queue });
    moved.push({ lineId, progress: progress.get(line.id) });
  }
  if (isWholeBill) await moveMoney(source, from, to, at, tx);
  else await divideMoney(plan, from, to, at, tx);
  await queue("tr_saleshead", from, "update");
  await queue("tr_saleshead", to, "update");

  if (isWholeBill) {
    for (const table of FOLLOWING_TABLES) {
      // A used voucher can be given back only under the id under which the backend has counted it.
      const newId = table === "tr_salesvoucherusage" ? null : clientId;
      await tx.run(
        `UPDATE ${table} SET salesNum = ?, client_id = COALESCE(?, client_id), syncDate = NULL
         WHERE salesNum = ?`,
        [to, newId, from],
      );
      await queue(table, to, "update");
    }
  } else {
    // Whatever table it stands at, no dish is cooked twice, or never.
    const placeOnTickets = target ? joinTickets : beginTickets;
    await placeOnTickets(moved, { salesNum: to, clientId, at }, tx);
    await closeEmptyTickets(from, at, tx);
  }
  // Of the dishes that join an order that the backend has, it hears only with their own.
  const staysAsSold = isWholeBill || readId(target?.onlineOrderId) !== null;
  const owedSales = staysAsSold ? [] : await matchOwedSales([from, to], tx);
  const settlement = plan.isPaidOff ? await closeBill(from, cashSessionId, tx) : null;
  const movedIds = moved.map(({ lineId }) => lineId);
  const orders = await readMovedOrders(order, plan, tx);
  return { movedIds, orders, clientId, at, isWholeBill, owedSales, settlement };
}

/** What belongs to a bill and not to one of its lines. */
const FOLLOWING_TABLES = [
  "tr_salespayment",
  "tr_salesvoucherusage",
  "tr_salesinfo",
  "tr_platformfee",
  "tr_kitchenticket",
];

async function openBill(
  bill: Record<"salesNum" | "client_id" | "tableNo", string>,
  source: Bill,
  at: string,
  tx: Statements,
): Promise<void> {
  await insertRecords(tx, "tr_saleshead", [
    {
      ...bill,
      ...pick(source, "branchId", "terminalId", "userId", "shiftId"),
      ...guestColumns(readHead(source).guests),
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

async function divideMoney(
  { money }: MovePlan,
  from: string,
  to: string,
  updatedAt: string,
  tx: Statements,
): Promise<void> {
  const left = await readLines(from, tx);
  await updateBill(from, { ...sumsOf(left), ...money.source, updatedAt }, tx);
  const joined = await readLines(to, tx);
  await updateBill(to, { ...sumsOf(joined), ...money.target, updatedAt }, tx);
}

/** What a bill comes to and what has been paid and agreed for it; and what stays of a moved one. */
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

/** Guests who have paid a part must not be asked for it again. */
async function moveMoney(
  source: Bill,
  from: string,
  to: string,
  updatedAt: string,
  tx: Statements,
): Promise<void> {
  await updateBill(to, { ...pick(source, ...Object.keys(MONEY_COLUMNS)), updatedAt }, tx);
  // The backend knows the guests' sale by the old id. What is sold at their first table from now on is
  // another one.
  const clientId = newSaleClientId();
  await updateBill(from, { ...MONEY_COLUMNS, client_id: clientId, updatedAt }, tx);
  await tx.run("UPDATE tr_salesmenu SET client_id = ? WHERE salesNum = ?", [clientId, from]);
  // The backend's answer to it is kept with the bill whose number it names.
  await changeOwedSale(from, { salesNum: to, displayNo: to }, tx);
}

/** As after the last share of a bill; null when the backend has nothing to hear of it. */
async function closeBill(
  salesNum: string,
  cashSessionId: number | null,
  tx: Statements,
): Promise<Settlement | null> {
  await updateBill(salesNum, { status: "paid" }, tx);
  return oweSettlement(salesNum, tx, { cashSessionId });
}

function pick(row: Bill, ...columns: string[]): Record<string, SqlValue> {
  return Object.fromEntries(columns.map((column) => [column, row[column] ?? null]));
}

async function updateBill(salesNum: string, values: Bill, tx: Statements): Promise<void> {
  const columns = Object.keys(values).map((column) => `${column} = ?`);
  await tx.run(`UPDATE tr_saleshead SET ${columns.join(", ")} WHERE salesNum = ?`, [
    ...Object.values(values),
    salesNum,
  ]);
}

function sumsOf(lines: readonly BillLine[]) {
  const sum = (amounts: number[]) => roundHalfUp(amounts.reduce((all, amount) => all + amount, 0));
  return {
    subtotal: sum(lines.map(({ subtotal }) => subtotal)),
    discount: sum(lines.map(({ discount }) => discount)),
  };
}
