import { noteFailure } from "../../base/failures";
import { inTurn } from "../../base/turns";
import { isImpossibleStep, reportOrderStatus } from "../orders/reportStatus";
import { isFinishedThere } from "../sales/orderOperations";
import { getServerOrderIdForSale } from "../sales/serverOrderId";
import { listOtherStatuses, persistKitchenStatus, takeBackStatus } from "./keepTicket";
import { tellProgress } from "./tellProgress";
import { type KitchenTicket, nextStatusOf, statusesBefore } from "./ticket";

/**
 * The cook's next step, here at once and then at the backend. Gives the backend's words when it refuses.
 * An order that the backend doesn't know yet is reported when it does.
 */
export async function advanceTicketStatus(
  ticket: KitchenTicket,
  /** Called when the step is stored. */
  onKept: () => void,
): Promise<string> {
  const { id, no, salesNum, status: before } = ticket;
  const status = nextStatusOf(ticket);
  if (!status) return "";
  const isKept = await persistKitchenStatus(id, status).catch(
    noteFailure("keep a ticket's step", false),
  );
  onKept();
  if (!isKept) return "";
  // The backend has one word for the whole order: it is as far as its last dish.
  const others = await listOtherStatuses(id, salesNum);
  if (others.some((other) => statusesBefore(status).includes(other))) return "";
  const serverId = ticket.orderId ?? (await getServerOrderIdForSale(salesNum));
  if (!serverId) return "";
  // Two quick taps are two reports, and the second would be refused before the first.
  const report = () =>
    others.length > 0
      ? tellProgress(serverId, status, salesNum)
      : reportOrderStatus({ serverId, status, isCooking: true, salesNum: salesNum || no });
  const result = await inTurn(`kitchen order ${serverId}`, report);
  // An order that is paid may be finished there, while its guests still wait for their dishes.
  if (result.ok || result.reason !== "rejected" || isFinishedThere(result)) return "";
  if (isImpossibleStep(result.code))
    await takeBackStatus(id, status, before).catch(noteFailure("take back a ticket's step"));
  return result.message ?? "";
}
