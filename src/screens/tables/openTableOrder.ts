import { appAlert } from "../../base/alerts";
import { tr } from "../../base/i18n/lookup";
import { type Booked, findBookedOrders } from "../../shop/bookings/bookedOrders";
import type { BookingRecord } from "../../shop/bookings/bookingRecord";
import { stateAt } from "../../shop/orders/floor";
import { activeLines } from "../../shop/orders/lines";
import { toTableOrder } from "../../shop/orders/loadBill";
import { getOpenBill } from "../../shop/orders/openBill";
import type { CashierParams } from "../../shop/orders/params";
import { listOrders, ordersOfGuests, type TableOrder } from "../../shop/orders/tableOrders";
import { dropEmptied } from "../../shop/payment/deleteOrder";
import { findTable, listTables } from "../../shop/tables/tableRows";
import { isTaken } from "../../shop/tables/tableStates";
import { openRoute } from "../navigation";
import { askAboutTable } from "./askAboutTable";

/**
 * Opens what the guests of a table have to pay, or of a booking for it, or begins an order for them. What a screen shows may
 * be older than the last move, so the orders are read anew. `table`: empty for a booking without one. Gives whether they have an
 * order now.
 */
export async function openTableOrder(table: string, booked?: Booked): Promise<boolean> {
  try {
    // What the cashier has taken off doesn't come back for whoever sits there now.
    const { lines = [], salesNum = "" } = getOpenBill() ?? {};
    if (lines.length === 0 && salesNum !== "") await dropEmptied(salesNum);
    const [stored, tables] = await Promise.all([listOrders(), listTables()]);
    const all = withFront(stored);
    const there = table === "" ? [] : ordersOfGuests(all, tables, table);
    const known = findTable(tables, table);
    const orders = booked
      ? await findBookedOrders(booked, { orders: all, there, isShared: !known })
      : there;
    // What can't be opened at the table itself doesn't stand in front of what can at one that it is merged with.
    const next = orders.find(({ isFront, bill }) => isFront || bill);
    // Others may still sit where guests are expected, or have been given their table.
    const state = known ? stateAt(known.status, there) : "kosong";
    if (!next && isTaken(state) && !(await askAboutTable({ number: table, state }))) return false;

    if (next?.isFront) openRoute("Cashier");
    else if (next) openRoute("Cashier", toTableOrder(next.table, next.bill));
    else openRoute("Cashier", toTableOrder(table, null, booked && toGuests(booked.booking)));
    return true;
  } catch {
    appAlert(tr("shift_db_error"));
    return false;
  }
}

const toGuests = ({ name, tamu }: BookingRecord): CashierParams => ({
  ...(name !== "-" && { customer: name }),
  mode: "DINE IN",
  tamu,
});

type Order = Pick<TableOrder, "table" | "guest" | "bill"> & { isFront?: boolean };

/**
 * With the order in front as the cashier has it now, as old as the saved one. One that nobody has saved is the newest.
 */
function withFront(stored: readonly TableOrder[]): readonly Order[] {
  const front = getOpenBill();
  if (!front || activeLines(front.lines).length === 0) return stored;
  const { salesNum, table, guests } = front;
  const index = stored.findIndex((order) => order.bill && order.salesNum === salesNum);
  const at = salesNum === "" ? 0 : Math.max(0, index);
  const order = { table, guest: guests.customer, bill: null, isFront: true };
  return [...stored.slice(0, at), order, ...stored.slice(at)];
}
