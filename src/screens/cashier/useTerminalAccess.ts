import { useFocusEffect } from "@react-navigation/native";
import { useCallback, useState } from "react";
import { getBinding } from "../../session/binding";
import { getSession } from "../../session/session";
import { requireTerminalAccess } from "../../staff/access/terminalAccess";
import { useRequestSignal } from "../../ui/useRequestSignal";

const MAX_ATTEMPTS = 3;
const PAUSE_MS = 1500;

function pause(signal: AbortSignal): Promise<void> {
  return new Promise((resolve) => {
    const timer = setTimeout(resolve, PAUSE_MS);
    signal.addEventListener("abort", () => {
      clearTimeout(timer);
      resolve();
    });
  });
}

/**
 * Checks the user's grant (the right to sign in on this terminal) each time the screen gets the
 * focus. `isDenied`: the last check found no valid grant. It is false until a check has ended. If a
 * check isn't possible, the last result stays.
 */
export function useTerminalAccess(): { isDenied: boolean; checkTerminalAccess: () => void } {
  const [isDenied, setIsDenied] = useState(false);
  const nextSignal = useRequestSignal();
  const checkTerminalAccess = useCallback(async () => {
    const signal = nextSignal();
    for (let attempt = 1; attempt <= MAX_ATTEMPTS; attempt += 1) {
      // Right after a sign-in, the user or the terminal may not be stored yet.
      if (attempt > 1) await pause(signal);
      const user = getSession()?.userId?.trim();
      const terminal = getBinding()?.terminalId;
      if (signal.aborted) return;
      if (!user || !terminal) continue;
      const access = await requireTerminalAccess(user, terminal).catch(() => null);
      if (access && !signal.aborted) setIsDenied(!access.ok);
      return;
    }
  }, [nextSignal]);
  useFocusEffect(
    useCallback(() => {
      void checkTerminalAccess();
    }, [checkTerminalAccess]),
  );
  return { isDenied, checkTerminalAccess };
}
