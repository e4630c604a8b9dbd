import { appAlert } from "../../base/alerts";
import { fill } from "../../base/i18n/fill";
import { tr } from "../../base/i18n/lookup";
import { pullServerOrders } from "./pullOrders";

/**
 * The merchant has refused what a cashier made of an order during an outage. When the order has come to its end
 * elsewhere meanwhile, the cashier must not go on believing in it.
 */
export async function tellIfEnded(serverId: number, code: string): Promise<void> {
  const orders = await pullServerOrders();
  if (!orders || orders.some((order) => order.serverId === serverId)) return;
  appAlert(tr("qel_title"), fill(tr("qel_ended"), { no: code }));
}
