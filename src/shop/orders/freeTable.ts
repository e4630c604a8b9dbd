import { canonTableNo } from "../tables/floorPlan";
import { clearTable } from "../tables/tableState";
import { listTableOrders, type TableOrder } from "./tableOrders";

/** A bill of the table has gone. Other guests may have an order there: then it stays theirs. */
export async function freeTable(table: string): Promise<void> {
  if (ordersAt(await listTableOrders(), table).length === 0) await clearTable(table);
}

export function ordersAt(orders: readonly TableOrder[], table: string): TableOrder[] {
  const number = canonTableNo(table);
  return orders.filter((order) => canonTableNo(order.table) === number);
}
