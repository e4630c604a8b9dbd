import { logAndReturn } from "../../base/failures";
import { runInOrder } from "../../base/runInOrder";
import { isImpossibleStatusChange, reportOrderStatus } from "../orders/reportStatus";
import { isAlreadyCompleted } from "../sales/orderOperations";
import { getServerOrderIdForSale } from "../sales/serverOrderId";
import { listStatusesOfOtherTickets, persistKitchenStatus, undoTicketStatus } from "./changeTicket";
import { reportProgress } from "./reportProgress";
import { type KitchenTicket, nextStatusOf, statusesBefore } from "./ticket";

/**
 * Moves a ticket to its next status on this device, then reports the status to the backend, unless
 * another ticket of the order is behind. If the backend doesn't have the sale yet, the status is
 * sent after the sale. If the backend refuses the status, returns its message; the ticket may then
 * get its former status back. Otherwise returns an empty text, also if the backend has already
 * completed the order.
 */
export async function advanceTicketStatus(
  ticket: KitchenTicket,
  /** Called when the new status is stored, and also if that has failed. */
  onStored: () => void,
): Promise<string> {
  const { id, no, salesNum, status: before } = ticket;
  const status = nextStatusOf(ticket);
  if (!status) return "";
  const isStored = await persistKitchenStatus(id, status).catch(
    logAndReturn("store a ticket's status", false),
  );
  onStored();
  if (!isStored) return "";
  // The backend has one status for the whole order: that of the dish which is furthest behind. So
  // nothing is sent while another ticket is behind.
  const otherStatuses = await listStatusesOfOtherTickets(id, salesNum);
  if (otherStatuses.some((other) => statusesBefore(status).includes(other))) return "";
  const serverId = ticket.orderId ?? (await getServerOrderIdForSale(salesNum));
  if (!serverId) return "";
  // Sends one status at a time. After two quick taps, the backend could otherwise get the second
  // one first and refuse it.
  const report = () =>
    otherStatuses.length > 0
      ? reportProgress(serverId, status, salesNum)
      : reportOrderStatus({ serverId, status, isCooking: true, salesNum: salesNum || no });
  const result = await runInOrder(`kitchen order ${serverId}`, report);
  // The backend may have finished the order when it was paid, although the kitchen still cooks it.
  // That is no reason to show a message.
  if (result.ok || result.reason !== "rejected" || isAlreadyCompleted(result)) return "";
  if (isImpossibleStatusChange(result.code))
    await undoTicketStatus(id, status, before).catch(logAndReturn("undo a ticket's status"));
  return result.message ?? "";
}
