import { useEffect, useState } from "react";
import { notifyLocal } from "../../backend/notifications/notifyLocal";
import { onWsMessage, type WsMessage } from "../../backend/realtime/messages";
import { type TextKey, tr } from "../../base/i18n/lookup";
import { firstNonNull, readRecord, readText } from "../../base/reading";
import { repeat } from "../../base/repeat";
import { subscribeLocalSale } from "../../shop/displays/localSales";
import { isKitchen, onTicketEvent, type TicketEvent } from "../../shop/kitchen/incomingTickets";
import { shownNo } from "../../shop/kitchen/ticket";

const TICK_MS = 30_000;

/** What happened last: a text that follows the language, and a ticket's number or the backend's words. */
export type Tell = (key: TextKey | "", words?: string) => void;

/** Tells of what happens while the kitchen's screen is open, and gives the time that it counts from. */
export function useKitchenNews(tell: Tell, readAgain: () => void): number {
  const [now, setNow] = useState(Date.now);

  useEffect(() => {
    const tick = () => setNow(Date.now());
    const announce = (code: string) => {
      const no = code && shownNo({ no: code });
      tell(no ? "kit_title" : "kit_new", no);
      void notifyLocal(tr("kit_title"), no || tr("kit_new"), code ? { code } : {}, "dapur");
    };
    const hearTicket = ({ what, no }: TicketEvent) => {
      tick();
      if (what === "new") announce(no);
      if (what === "unprinted") tell("kit_print_fail");
      readAgain();
    };
    const hearMessage = ({ type, payload }: WsMessage) => {
      if (!isOtherNews(type) || !isKitchen()) return;
      tick();
      announce(readText(firstNonNull(readRecord(payload), "code", "no", "ticketId")));
    };
    const stops = [
      repeat(TICK_MS, tick),
      onTicketEvent(hearTicket),
      onWsMessage(hearMessage),
      subscribeLocalSale(({ salesNum }) => {
        if (!isKitchen()) return;
        tick();
        tell("kit_title", shownNo({ no: salesNum }));
        readAgain();
      }),
    ];
    return () => {
      for (const stop of stops) stop();
    };
  }, [tell, readAgain]);

  return now;
}

/** Tickets themselves are taken in elsewhere. */
function isOtherNews(type: string): boolean {
  return (
    type !== "KITCHEN_TICKET" && /kitchen|ticket|order-status|^\s*order[-_]accepted\s*$/i.test(type)
  );
}
