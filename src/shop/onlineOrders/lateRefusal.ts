import { wireTr } from "../../backend/api/merchantLane";
import { pullActiveOrders } from "../../backend/api/merchantReads";
import { appAlert } from "../../base/alerts";
import { fill } from "../../base/i18n/fill";
import { tr } from "../../base/i18n/lookup";
import { createListeners } from "../../base/listeners";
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

/**
 * Whether somebody else has accepted an order that was rejected here during an outage; null while nobody can say.
 * Only what the merchant lists is certain. Of any other order he says himself whether it can still be cancelled.
 */
export async function isAcceptedElsewhere(serverId: number): Promise<boolean | null> {
  const answer = await pullActiveOrders();
  if (!answer.ok) return answer.reason === "offline" ? null : false;
  const order = answer.data.find(({ id }) => id === serverId);
  return order !== undefined && !["PENDING", "CANCELLED"].includes(order.status);
}

const rejectionsLost = createListeners<[serverId: number]>();

/** The listener hears of each order that a cashier has rejected during an outage, and that stands all the same. */
export const onRejectionLost = rejectionsLost.subscribe;

/** As after a refusal that comes at once, the cashier decides anew. Without the merchant's words, it was accepted. */
export function loseRejection(serverId: number, code: string, refusal = ""): void {
  rejectionsLost.notify(serverId);
  const step = { f: tr("qel_st_proses"), t: tr("qel_st_cancel") };
  appAlert(tr("qel_title"), `${code}: ${refusal || wireTr("invalidTransition", step)}`);
}
