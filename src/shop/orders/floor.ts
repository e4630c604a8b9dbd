import { canonTableNo } from "../tables/tableNumbers";
import { listTables, type TableRow } from "../tables/tableRows";
import { hasSeatedGuests, type TableState, tableStateOf } from "../tables/tableStates";
import { readTimers, type TableTimer } from "../tables/tableTimers";
import { listTableOrders, ordersAt, ordersAtTableGroup, type TableOrder } from "./tableOrders";
import { loadTillSettingsOnce } from "./tillSettings";

/** A table as the map of the restaurant shows it. */
export type FloorTable = Pick<TableRow, "id" | "section" | "seats"> & {
  /**
   * The table's canonical number (`canonTableNo`), which is shown: "A3" if the merchant writes
   * "A-03".
   */
  no: string;
  /** The table number as the merchant writes it, such as "A-03". Other screens get this one. */
  number: string;
  state: TableState;
  /** The table's own orders, followed by those of the tables that are merged with it. */
  orders: readonly TableOrder[];
  /**
   * The amount that guests still have to pay at this table. Tables that are merged with it don't
   * count.
   */
  total: number;
  /**
   * For how many minutes the guests have sat there; null if nobody sits there or the table has no
   * timer.
   */
  seatedMin: number | null;
};

/**
 * Loads all tables, sorted by number, with this branch's unpaid orders. Rejects if the database
 * fails.
 */
export async function loadFloor(): Promise<FloorTable[]> {
  await loadTillSettingsOnce();
  const [tables, orders] = await Promise.all([listTables(), listTableOrders()]);
  return toFloorTables(tables, orders, await readTimers());
}

/**
 * The state of a table. A table that is stored as free or reserved counts as occupied if it has
 * unpaid orders. `status`: the stored state.
 */
export function tableStateWithOrders(status: string, orders: readonly unknown[]): TableState {
  const stored = tableStateOf(status);
  return orders.length > 0 && !hasSeatedGuests(stored) ? "terisi" : stored;
}

function toFloorTables(
  tables: readonly TableRow[],
  orders: readonly TableOrder[],
  timers: readonly TableTimer[],
): FloorTable[] {
  return tables.map(({ id, number, section, seats, status }) => {
    const no = canonTableNo(number);
    const own = ordersAt(orders, number);
    const state = tableStateWithOrders(status, own);
    const timer = timers.find((each) => each.id === no);
    return {
      id,
      no,
      number,
      section,
      seats,
      state,
      orders: ordersAtTableGroup(orders, tables, number),
      total: own.reduce((sum, order) => sum + order.total, 0),
      seatedMin: hasSeatedGuests(state) && timer ? Math.floor(timer.elapsed) : null,
    };
  });
}
