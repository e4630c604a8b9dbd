import { useEffect, useState } from "react";
import { subscribeSession } from "../../session/session";
import { resolveTermCtx, type TerminalContext } from "../../staff/signIn/terminalContext";

/** The terminal that this device is; null when it is none, undefined until that is known. */
export function useBoundTerminal(): TerminalContext | null | undefined {
  const [terminal, setTerminal] = useState<TerminalContext | null>();
  useEffect(() => {
    let shown = true;
    const read = async () => {
      const context = await resolveTermCtx();
      if (shown) setTerminal(context);
    };
    void read();
    const unsubscribe = subscribeSession(read);
    return () => {
      shown = false;
      unsubscribe();
    };
  }, []);
  return terminal;
}
