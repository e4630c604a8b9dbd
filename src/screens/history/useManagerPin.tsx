import { type ReactNode, useCallback, useEffect, useRef, useState } from "react";
import type { HistoryTxn } from "../../shop/history/historyTxn";
import { joinTexts } from "../../ui/joinTexts";
import { rp } from "../../ui/theme";
import { ManagerPinPrompt } from "../approval/ManagerPinPrompt";

type PinRequest = { id: number; subject: string; answer: (pin: string | null) => void };

export type ManagerPinRequests = {
  /**
   * Returns a function that asks for the PIN for this sale. It resolves with null if the user
   * cancels or the screen is closed.
   */
  promptFor: (sale: Pick<HistoryTxn, "no" | "total">) => () => Promise<string | null>;
  dialog: ReactNode;
};

/**
 * Asks for the manager's PIN that the backend requires for some voids. A request can come long
 * after the void. If there are several, they are shown one after the other.
 */
export function useManagerPin(): ManagerPinRequests {
  const requests = useRef<PinRequest[]>([]);
  const lastId = useRef(0);
  const isOpen = useRef(false);
  const [first, setFirst] = useState<PinRequest | null>(null);

  useEffect(() => {
    isOpen.current = true;
    return () => {
      isOpen.current = false;
      for (const { answer } of requests.current.splice(0)) answer(null);
    };
  }, []);

  const promptFor = useCallback<ManagerPinRequests["promptFor"]>(({ no, total }) => {
    const subject = joinTexts([no, total > 0 && rp(total)]);
    return () =>
      new Promise((answer) => {
        if (!isOpen.current) return answer(null);
        lastId.current += 1;
        requests.current.push({ id: lastId.current, subject, answer });
        setFirst(requests.current[0] ?? null);
      });
  }, []);

  const answerFirst = (pin: string | null) => {
    requests.current.shift()?.answer(pin);
    setFirst(requests.current[0] ?? null);
  };
  return {
    promptFor,
    dialog: (
      <ManagerPinPrompt
        key={first?.id}
        visible={first !== null}
        subject={first?.subject}
        onSubmit={answerFirst}
        onCancel={() => answerFirst(null)}
      />
    ),
  };
}
