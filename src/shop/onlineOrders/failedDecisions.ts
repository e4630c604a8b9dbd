import { pullActiveOrders } from "../../backend/api/merchantReads";
import { wireTr } from "../../backend/api/merchantRequest";
import { appAlert } from "../../base/alerts";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { tr } from "../../base/i18n/lookup";
import { createListeners } from "../../base/listeners";
import { pullActiveOnlineOrders } from "./pullOrders";

/**
 * Shows an alert if an order is no longer active in the backend. Call it when the backend has
 * refused a decision that the cashier made during an outage.
 */
export async function alertIfOrderEnded(serverId: number, code: string): Promise<void> {
  const orders = await pullActiveOnlineOrders();
  if (!orders || orders.some((order) => order.serverId === serverId)) return;
  appAlert(tr("qel_title"), fillPlaceholders(tr("qel_ended"), { no: code }));
}

/**
 * Whether another till has accepted an order that was rejected here during an outage. Returns null
 * if the backend can't be reached. An order that the backend doesn't list counts as not accepted:
 * the backend itself then decides whether it can be cancelled.
 */
export async function isAcceptedByOtherTill(serverId: number): Promise<boolean | null> {
  const answer = await pullActiveOrders();
  if (!answer.ok) return answer.reason === "offline" ? null : false;
  const order = answer.data.find(({ id }) => id === serverId);
  return order !== undefined && !["PENDING", "CANCELLED"].includes(order.status);
}

const failedRejectionListeners = createListeners<[serverId: number]>();

/**
 * Calls the listener with the backend's id of each order that the cashier has rejected during an
 * outage, but that couldn't be cancelled in the backend.
 */
export const onRejectionFailed = failedRejectionListeners.subscribe;

/**
 * Informs the cashier that an order couldn't be rejected after an outage, so that they decide
 * again. `refusal`: the backend's message; empty if another till has accepted the order.
 */
export function reportFailedRejection(serverId: number, code: string, refusal = ""): void {
  failedRejectionListeners.notify(serverId);
  const step = { f: tr("qel_st_proses"), t: tr("qel_st_cancel") };
  appAlert(tr("qel_title"), `${code}: ${refusal || wireTr("invalidTransition", step)}`);
}
