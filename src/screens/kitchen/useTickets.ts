import { useFocusEffect } from "@react-navigation/native";
import { useCallback, useRef, useState } from "react";
import { repeat } from "../../base/repeat";
import { inTurn } from "../../base/turns";
import { advanceTicketStatus } from "../../shop/kitchen/advanceTicket";
import { refreshKitchenTickets } from "../../shop/kitchen/storedTickets";
import { type KitchenTicket, nextStatusOf } from "../../shop/kitchen/ticket";
import type { VoidNews } from "../../shop/kitchen/voidedDishes";

const READ_EVERY_MS = 5000;

type Tickets = {
  /** null until they could be read once. */
  tickets: readonly KitchenTicket[] | null;
  hasFailed: boolean;
  readAgain: () => Promise<void>;
  /** The cook's next step; gives the backend's words when it refuses. */
  advance: (ticket: KitchenTicket) => Promise<string>;
};

/** What was shown last, also before the screen was left: whoever comes back must hear what was voided meanwhile. */
let known: readonly KitchenTicket[] = [];

/** The kitchen's stored tickets, read again and again while the screen is in front. */
export function useTickets(onVoided: (news: VoidNews) => void): Tickets {
  const [tickets, setTickets] = useState<readonly KitchenTicket[] | null>(null);
  const [hasFailed, setHasFailed] = useState(false);
  const isInFront = useRef(false);

  const show = useCallback((shown: readonly KitchenTicket[]) => {
    known = shown;
    setTickets(shown);
  }, []);

  const readAgain = useCallback(
    () =>
      inTurn("kitchen tickets", async () => {
        if (!isInFront.current) return;
        try {
          const news = await refreshKitchenTickets(known);
          show(news.tickets);
          setHasFailed(false);
          for (const each of news.voided) onVoided(each);
        } catch {
          setHasFailed(true);
        }
      }),
    [show, onVoided],
  );

  useFocusEffect(
    useCallback(() => {
      isInFront.current = true;
      void readAgain();
      const stop = repeat(READ_EVERY_MS, readAgain);
      return () => {
        isInFront.current = false;
        stop();
      };
    }, [readAgain]),
  );

  const advance = useCallback(
    async (ticket: KitchenTicket) => {
      const status = nextStatusOf(ticket);
      if (!status) return "";
      // At once: the database may be busy with a pull.
      show(known.map((each) => (each.id === ticket.id ? { ...each, status } : each)));
      const refusal = await advanceTicketStatus(ticket, () => void readAgain());
      await readAgain();
      return refusal;
    },
    [show, readAgain],
  );

  return { tickets, hasFailed, readAgain, advance };
}
