import { appAlert } from "../../base/alerts";
import { tr } from "../../base/i18n/lookup";
import type { Bill } from "../../shop/orders/bill";
import { activeLines } from "../../shop/orders/lines";
import { toTableOrder } from "../../shop/orders/loadBill";
import { getOpenBill } from "../../shop/orders/openBill";
import type { CashierParams } from "../../shop/orders/params";
import { listTableOrders, ordersOfGuests, type TableOrder } from "../../shop/orders/tableOrders";
import { isNamed } from "../../shop/orders/whoseOrder";
import { dropEmptied } from "../../shop/payment/deleteOrder";
import { canonTableNo } from "../../shop/tables/floorPlan";
import { findTable, listTables } from "../../shop/tables/tableRows";
import { isTaken, tableStateOf } from "../../shop/tables/tableStates";
import { openRoute } from "../navigation";
import { askAboutTable } from "./askAboutTable";

/**
 * Opens what its guests have to pay, or begins an order for these guests. What a screen shows may be older than
 * the last move, so the orders are read anew. `booked`: the names of all who have booked the table.
 */
export async function openTableOrder(
  table: string,
  guests?: CashierParams,
  booked: readonly string[] = [],
): Promise<void> {
  try {
    // What the cashier has taken off doesn't come back for whoever sits there now.
    const { lines = [], salesNum = "" } = getOpenBill() ?? {};
    if (lines.length === 0 && salesNum !== "") await dropEmptied(salesNum);
    const [all, tables] = await Promise.all([listTableOrders(), listTables()]);
    const front = findOrderInFront();
    const there = ordersOfGuests(front ? withFront(all, front) : all, tables, table);
    const orders = guests ? findOwn(there, guests.customer ?? "", booked) : there;
    const isForOthers = there.length > 0 && orders.length === 0;
    if (isForOthers) return openRoute("Cashier", toTableOrder(table, null, guests));
    // What can't be opened at the table itself doesn't stand in front of what can at one that it is merged with.
    const next = orders.find((order) => order === front || ("bill" in order && order.bill));
    if (next && next === front) return openRoute("Cashier");
    const bill = next && "bill" in next ? next.bill : null;
    const state = tableStateOf(findTable(tables, table)?.status);
    const isTakenElsewhere = !bill && isTaken(state);
    if (isTakenElsewhere && !(await askAboutTable({ number: table, state }))) return;
    openRoute("Cashier", toTableOrder(table, bill, guests));
  } catch {
    appAlert(tr("shift_db_error"));
  }
}

/** Those with their name. Where there is none, those that name nobody else who has booked the table. */
function findOwn<T extends TableOrder | Bill>(
  orders: readonly T[],
  name: string,
  booked: readonly string[],
): readonly T[] {
  const listOf = (each: string) =>
    orders.filter((order) => isNamed("guest" in order ? order.guest : order.guests.customer, each));
  const own = listOf(name);
  const taken = booked.flatMap(listOf);
  return own.length > 0 ? own : orders.filter((order) => !taken.includes(order));
}

/** The open cashier has these guests' order for the table, which nobody may have saved yet. */
export function isOpenAt(table: string, name: string): boolean {
  const front = findOrderInFront();
  const isThere = front !== null && canonTableNo(front.table) === canonTableNo(table);
  return isThere && isNamed(front.guests.customer, name);
}

function findOrderInFront(): Bill | null {
  const bill = getOpenBill();
  return bill && activeLines(bill.lines).length > 0 ? bill : null;
}

/** As old as the saved one, and at the table where the cashier has it now. One that nobody has saved is the newest. */
function withFront(orders: readonly TableOrder[], front: Bill): (TableOrder | Bill)[] {
  const isSame = ({ salesNum, bill }: TableOrder) => bill && salesNum === front.salesNum;
  const index = front.salesNum === "" ? 0 : Math.max(0, orders.findIndex(isSame));
  return [...orders.slice(0, index), front, ...orders.slice(index)];
}
