import { appAlert } from "../../base/alerts";
import { tr } from "../../base/i18n/lookup";
import { type BookingAmongOthers, findBookedOrders } from "../../shop/bookings/bookedOrders";
import type { BookingRecord } from "../../shop/bookings/bookingRecord";
import { tableStateWithOrders } from "../../shop/orders/floor";
import { activeLines } from "../../shop/orders/lines";
import { toTableOrderParams } from "../../shop/orders/loadBill";
import { getOpenBill } from "../../shop/orders/openBill";
import type { CashierParams } from "../../shop/orders/params";
import { listOrders, ordersAtTableGroup, type TableOrder } from "../../shop/orders/tableOrders";
import { deleteEmptyOrder } from "../../shop/payment/deleteOrder";
import { findTable, listTables } from "../../shop/tables/tableRows";
import { hasSeatedGuests } from "../../shop/tables/tableStates";
import { openRoute } from "../navigation";
import { confirmTableUse } from "./confirmTableUse";

/**
 * Opens the unpaid order of a table's guests on the cashier screen. If there is none, begins a new
 * order. The orders are read again, because the calling screen may be outdated. `reference`: the
 * table's number, as the merchant or a booking writes it; empty for a booking without a table.
 * `booked`: opens the order of this booking's guests.
 * Returns false if the cashier decides not to use an occupied table, or if the orders can't be
 * read. After `true`, the cashier screen may still show another bill: if that bill has unsaved
 * dishes, the cashier decides there whether to replace it.
 */
export async function openTableOrder(
  reference: string,
  booked?: BookingAmongOthers,
): Promise<boolean> {
  try {
    // If the cashier has removed all dishes of the open order, and the till has saved it by itself,
    // the saved order is deleted. Otherwise the next guests at its table would get the removed
    // dishes.
    const { lines = [], salesNum = "" } = getOpenBill() ?? {};
    if (lines.length === 0 && salesNum !== "") await deleteEmptyOrder(salesNum);
    const [stored, tables] = await Promise.all([listOrders(), listTables()]);
    const allOrders = withOpenBill(stored);
    const storedTable = findTable(tables, reference);
    // The order gets the number as the merchant writes it, also if its guests have booked.
    const table = storedTable?.number ?? reference;
    const ordersAtTable = table === "" ? [] : ordersAtTableGroup(allOrders, tables, table);
    const orders = booked
      ? await findBookedOrders(booked, {
          orders: allOrders,
          ordersAtTable,
          isShared: !storedTable,
        })
      : ordersAtTable;
    // Orders of other devices can't be opened here, so they are skipped. This device's order is
    // opened, even if it is at another table that is merged with this one.
    const next = orders.find(({ isFront, bill }) => isFront || bill);
    // Other guests may still sit at the table. So the cashier is asked first.
    const state = storedTable ? tableStateWithOrders(storedTable.status, ordersAtTable) : "kosong";
    if (!next && hasSeatedGuests(state) && !(await confirmTableUse({ number: table, state })))
      return false;

    if (next?.isFront) openRoute("Cashier");
    else if (next) openRoute("Cashier", toTableOrderParams(next.table, next.bill));
    else
      openRoute(
        "Cashier",
        toTableOrderParams(table, null, booked && toCashierParams(booked.booking)),
      );
    return true;
  } catch {
    appAlert(tr("shift_db_error"));
    return false;
  }
}

const toCashierParams = ({ name, tamu }: BookingRecord): CashierParams => ({
  ...(name !== "-" && { customer: name }),
  mode: "DINE IN",
  tamu,
});

type ListedOrder = Pick<TableOrder, "table" | "guest" | "bill"> & { isFront?: boolean };

/**
 * Adds the open bill to the list, as it is on the cashier screen now, unless it has no dishes. It
 * comes before its saved version, so that it is found first. A bill that was never saved comes
 * first in the list, as the newest order.
 */
function withOpenBill(stored: readonly TableOrder[]): readonly ListedOrder[] {
  const openBill = getOpenBill();
  if (!openBill || activeLines(openBill.lines).length === 0) return stored;
  const { salesNum, table, guests } = openBill;
  const index = stored.findIndex((order) => order.bill && order.salesNum === salesNum);
  const position = salesNum === "" ? 0 : Math.max(0, index);
  const order = { table, guest: guests.customer, bill: null, isFront: true };
  return [...stored.slice(0, position), order, ...stored.slice(position)];
}
