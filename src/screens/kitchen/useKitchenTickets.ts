import { useFocusEffect } from "@react-navigation/native";
import { useCallback, useRef, useState } from "react";
import { callRepeatedly } from "../../base/callRepeatedly";
import { runInOrder } from "../../base/runInOrder";
import { advanceTicketStatus } from "../../shop/kitchen/advanceTicket";
import { refreshKitchenTickets } from "../../shop/kitchen/storedTickets";
import { type KitchenTicket, nextStatusOf } from "../../shop/kitchen/ticket";
import type { VoidedDishes } from "../../shop/kitchen/voidedDishes";

const READ_EVERY_MS = 5000;

type KitchenTicketsState = {
  /** null until the first successful read. */
  tickets: readonly KitchenTicket[] | null;
  hasFailed: boolean;
  readAgain: () => Promise<void>;
  /**
   * Gives the ticket its next status, for example "cooking". Resolves with the backend's message if
   * it refuses, else with an empty text.
   */
  advance: (ticket: KitchenTicket) => Promise<string>;
};

/**
 * The tickets that were shown last. They are kept while the screen is closed, so that it can report
 * what was voided meanwhile.
 */
let lastTickets: readonly KitchenTicket[] = [];

/**
 * Returns the stored kitchen tickets, and reads them every few seconds while the screen has the
 * focus. `onVoided` is called for each ticket with newly voided dishes.
 */
export function useKitchenTickets(onVoided: (update: VoidedDishes) => void): KitchenTicketsState {
  const [tickets, setTickets] = useState<readonly KitchenTicket[] | null>(null);
  const [hasFailed, setHasFailed] = useState(false);
  const isFocused = useRef(false);
  const waitingRead = useRef<Promise<void> | null>(null);

  const show = useCallback((shown: readonly KitchenTicket[]) => {
    lastTickets = shown;
    setTickets(shown);
  }, []);

  const readAgain = useCallback(() => {
    // Many tickets may arrive at once. One read that hasn't begun yet is enough for all of them.
    waitingRead.current ??= runInOrder("kitchen tickets", async () => {
      waitingRead.current = null;
      if (!isFocused.current) return;
      try {
        const update = await refreshKitchenTickets(lastTickets);
        show(update.tickets);
        setHasFailed(false);
        for (const each of update.voided) onVoided(each);
      } catch {
        setHasFailed(true);
      }
    });
    return waitingRead.current;
  }, [show, onVoided]);

  useFocusEffect(
    useCallback(() => {
      isFocused.current = true;
      void readAgain();
      const stop = callRepeatedly(READ_EVERY_MS, readAgain);
      return () => {
        isFocused.current = false;
        stop();
      };
    }, [readAgain]),
  );

  const advance = useCallback(
    async (ticket: KitchenTicket) => {
      const status = nextStatusOf(ticket);
      if (!status) return "";
      // Shown before it is stored, because the database may be busy with a pull.
      show(lastTickets.map((each) => (each.id === ticket.id ? { ...each, status } : each)));
      const refusal = await advanceTicketStatus(ticket, () => void readAgain());
      await readAgain();
      return refusal;
    },
    [show, readAgain],
  );

  return { tickets, hasFailed, readAgain, advance };
}
