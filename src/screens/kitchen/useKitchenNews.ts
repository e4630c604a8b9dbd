import { useEffect, useState } from "react";
import { notifyLocal } from "../../backend/notifications/notifyLocal";
import { onWsMessage, type WsMessage } from "../../backend/realtime/messages";
import { callRepeatedly } from "../../base/callRepeatedly";
import { type TextKey, tr } from "../../base/i18n/lookup";
import { firstNonNull, readRecord, readText } from "../../base/reading";
import { subscribeLocalSale } from "../../shop/displays/localSales";
import {
  canReceiveTickets,
  onTicketEvent,
  type TicketEvent,
} from "../../shop/kitchen/incomingTickets";
import { shownNo } from "../../shop/kitchen/ticket";

const TICK_MS = 30_000;

/**
 * Shows a text about the last event on the kitchen screen. `key`: a text that is translated; empty
 * for none. `words`: shown after it, for example a ticket's number or the backend's message.
 */
export type ShowKitchenNews = (key: TextKey | "", words?: string) => void;

/**
 * Passes new tickets and other events to `showNews` while the kitchen screen is mounted. Returns
 * the current time, updated every 30 seconds and with each event. The tickets' waiting times are
 * calculated from it.
 */
export function useKitchenNews(showNews: ShowKitchenNews, readAgain: () => void): number {
  const [now, setNow] = useState(Date.now);

  useEffect(() => {
    const tick = () => setNow(Date.now());
    const announce = (code: string) => {
      const no = code && shownNo({ no: code });
      showNews(no ? "kit_title" : "kit_new", no);
      void notifyLocal(tr("kit_title"), no || tr("kit_new"), code ? { code } : {}, "dapur");
    };
    const handleTicketEvent = ({ what, no }: TicketEvent) => {
      tick();
      if (what === "new") announce(no);
      if (what === "unprinted") showNews("kit_print_fail");
      readAgain();
    };
    const handleMessage = ({ type, payload }: WsMessage) => {
      if (!isOtherKitchenMessage(type) || !canReceiveTickets()) return;
      tick();
      announce(readText(firstNonNull(readRecord(payload), "code", "no", "ticketId")));
    };
    const stops = [
      callRepeatedly(TICK_MS, tick),
      onTicketEvent(handleTicketEvent),
      onWsMessage(handleMessage),
      subscribeLocalSale(({ salesNum }) => {
        if (!canReceiveTickets()) return;
        tick();
        showNews("kit_title", shownNo({ no: salesNum }));
        readAgain();
      }),
    ];
    return () => {
      for (const stop of stops) stop();
    };
  }, [showNews, readAgain]);

  return now;
}

/**
 * Whether a message is about the kitchen, but isn't a ticket. Tickets arrive through
 * `onTicketEvent`.
 */
function isOtherKitchenMessage(type: string): boolean {
  return (
    type !== "KITCHEN_TICKET" && /kitchen|ticket|order-status|^\s*order[-_]accepted\s*$/i.test(type)
  );
}
