/** Stores and prints the kitchen tickets that the backend sends, whatever screen is open. */

import { getNotif } from "../../backend/notifications/preferences";
import type { WsMessage } from "../../backend/realtime/messages";
import { logAndReturn, logIfItFails } from "../../base/failures";
import { createListeners } from "../../base/listeners";
import { runInOrder } from "../../base/runInOrder";
import { fmtTimeInTz } from "../../base/time/format";
import { getSessionOrDeviceTag } from "../../session/device/deviceTag";
import { cachePushTicket } from "./changeTicket";
import { loadKitchenMenu, NO_MENU } from "./kitchenMenu";
import { printTicket } from "./printTicket";
import { normalizePushTicket } from "./pushTicket";
import { readStoredTicket } from "./storedTickets";
import { isTicketOutdated } from "./ticketAge";

/**
 * "new": the kitchen has to cook a new ticket. "changed": the backend has changed a ticket, or has
 * sent one that is already cooked. "unprinted": a new ticket couldn't be printed yet.
 */
export type TicketEvent = { what: "new" | "changed" | "unprinted"; no: string };

const events = createListeners<[TicketEvent]>();

export const onTicketEvent = events.subscribe;

/** Whether this device uses the backend's live messages for the kitchen. */
export function canReceiveTickets(): boolean {
  return ["dapur", "full_access"].includes(getSessionOrDeviceTag());
}

/**
 * Stores a kitchen ticket that the backend has sent, if this terminal receives tickets
 * (`canReceiveTickets`). Ignores all other messages. A kitchen terminal with automatic printing
 * also prints the ticket if it is new and not outdated. Never rejects.
 */
export async function receiveTicket({ type, payload, awayMs }: WsMessage): Promise<void> {
  const pushed =
    type === "KITCHEN_TICKET" && canReceiveTickets() ? normalizePushTicket(payload, awayMs) : null;
  if (!pushed) return;
  const { no, salesNum, content } = pushed;
  // The backend may send several states of a ticket at once. The last one must stay.
  const runInTurn = <T>(task: () => Promise<T>) => runInOrder(`kitchen ticket ${pushed.id}`, task);
  await logIfItFails("store a kitchen ticket", async () => {
    const what = await runInTurn(() => cachePushTicket(pushed));
    if (what) events.notify({ what, no });
    if (what !== "new" || getSessionOrDeviceTag() !== "dapur" || !getNotif().autoPrintKitchen)
      return;
    if (await isTicketOutdated(pushed, awayMs).catch(logAndReturn("date a ticket", false))) return;
    const menu = await loadKitchenMenu().catch(() => NO_MENU);
    // After an outage, a ticket and its void may arrive together. So the ticket is printed as it is
    // stored by now, or as it arrived if it can't be read.
    const storedTicket = await runInTurn(() => readStoredTicket(pushed.id)).catch(
      logAndReturn("read a new ticket again"),
    );
    if (storedTicket?.status === "Batal") return;
    const ticket = {
      ...pushed,
      ...content,
      items: storedTicket?.items ?? content.items ?? [],
      table: content.table || salesNum || no,
      time: content.time || fmtTimeInTz(new Date()),
    };
    const result = await printTicket(ticket, menu, { isQuiet: true });
    // A kitchen without a printer works with the screen alone. It misses nothing.
    const isMissed = !result.ok && result.reason !== "no-printer";
    if (isMissed) events.notify({ what: "unprinted", no });
  });
}
