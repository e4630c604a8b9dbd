/** The kitchen's tickets as they come in, whatever screen is open. */

import { getNotif } from "../../backend/notifications/preferences";
import type { WsMessage } from "../../backend/realtime/messages";
import { ignoreFailure, noteFailure } from "../../base/failures";
import { createListeners } from "../../base/listeners";
import { fmtTimeInTz } from "../../base/time/format";
import { getWorkTag } from "../../session/device/effectiveTag";
import { cachePushTicket } from "./keepTicket";
import { loadKitchenMenu, NO_MENU } from "./kitchenMenu";
import { printTicket } from "./printTicket";
import { normalizePushTicket } from "./pushTicket";
import { readStoredTicket } from "./storedTickets";
import { isCertainlyOld } from "./ticketAge";

/** "kept": something is stored that may have changed. "unprinted": its paper waits for a printer. */
export type TicketEvent = { what: "new" | "kept" | "unprinted"; no: string };

const events = createListeners<[TicketEvent]>();

export const onTicketEvent = events.subscribe;

/** Whether live news of the kitchen concern this device. */
export function isKitchen(): boolean {
  return ["dapur", "full_access"].includes(getWorkTag());
}

/** Stores a ticket, and prints it in the kitchen when it is new. Never fails. */
export async function takeInTicket({ type, payload, awayMs }: WsMessage): Promise<void> {
  const pushed =
    type === "KITCHEN_TICKET" && isKitchen() ? normalizePushTicket(payload, awayMs) : null;
  if (!pushed) return;
  const { no, salesNum, content } = pushed;
  await ignoreFailure("take in a kitchen ticket", async () => {
    const isNew = await cachePushTicket(pushed);
    events.notify({ what: isNew ? "new" : "kept", no });
    if (!isNew || getWorkTag() !== "dapur" || !getNotif().autoPrintKitchen) return;
    if (await isCertainlyOld(pushed, awayMs).catch(noteFailure("date a ticket", false))) return;
    const menu = await loadKitchenMenu().catch(() => NO_MENU);
    // After an outage a ticket and its void may come at once. What can't be read is printed as it came.
    const now = await readStoredTicket(pushed.id).catch(noteFailure("look at a new ticket again"));
    if (now?.status === "Batal") return;
    const ticket = {
      ...pushed,
      ...content,
      items: now?.items ?? content.items ?? [],
      table: content.table || salesNum || no,
      time: content.time || fmtTimeInTz(new Date()),
    };
    const result = await printTicket(ticket, menu, { isQuiet: true });
    // A kitchen that works by the screen alone has no printer to look after.
    const isMissed = !result.ok && result.reason !== "no-printer";
    if (isMissed) events.notify({ what: "unprinted", no });
  });
}
