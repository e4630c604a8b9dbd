import { canonTableNo } from "../tables/floorPlan";
import { listTables, type TableRow } from "../tables/tableRows";
import { isTaken, type TableState, tableStateOf } from "../tables/tableStates";
import { readTimers, type TableTimer } from "../tables/tableTimers";
import { listTableOrders, ordersAt, ordersOfGuests, type TableOrder } from "./tableOrders";
import { provideTillSettings } from "./tillSettings";

/** A table as the map shows it. */
export type FloorTable = Pick<TableRow, "id" | "section" | "seats"> & {
  /** The canonical number, which people read. */
  no: string;
  /** The merchant's own, which other screens get. */
  number: string;
  state: TableState;
  /** Of its guests, the newest first. */
  orders: readonly TableOrder[];
  /** Of the orders that stand at the table itself. */
  total: number;
  /** How long its guests have sat there, in minutes; null when that can't be told. */
  seatedMin: number | null;
};

/** The tables of this branch by number, with what is ordered there. Rejects when the database can't tell. */
export async function loadFloor(): Promise<FloorTable[]> {
  await provideTillSettings();
  const [tables, orders] = await Promise.all([listTables(), listTableOrders()]);
  return toFloor(tables, orders, await readTimers());
}

/** Whoever has ordered sits there, whatever was booked. */
export function stateAt(status: string, orders: readonly unknown[]): TableState {
  const stored = tableStateOf(status);
  return orders.length > 0 && !isTaken(stored) ? "terisi" : stored;
}

function toFloor(
  tables: readonly TableRow[],
  orders: readonly TableOrder[],
  timers: readonly TableTimer[],
): FloorTable[] {
  return tables.map(({ id, number, section, seats, status }) => {
    const no = canonTableNo(number);
    const own = ordersAt(orders, number);
    const state = stateAt(status, own);
    const timer = timers.find((each) => each.id === no);
    return {
      id,
      no,
      number,
      section,
      seats,
      state,
      orders: ordersOfGuests(orders, tables, number),
      total: own.reduce((sum, order) => sum + order.total, 0),
      seatedMin: isTaken(state) && timer ? Math.floor(timer.elapsed) : null,
    };
  });
}
