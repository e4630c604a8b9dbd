import { useEffect, useState } from "react";
import {
  clearRememberedAccount,
  loadRememberedAccount,
  type RememberedAccount,
} from "../../session/rememberedAccount";
import { whenLoaded } from "../../ui/whenLoaded";

/**
 * The last account that signed in on this device; null if another user name is typed. `offer` is
 * called once with its user name, after the screen has opened.
 */
export function useRememberedAccount(username: string, offer: (username: string) => void) {
  const [account, setAccount] = useState<RememberedAccount | null>(null);
  const [isKnown, setIsKnown] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is offered once, when the screen opens
  useEffect(() => {
    return whenLoaded(loadRememberedAccount(), (remembered) => {
      setIsKnown(true);
      if (!remembered) return;
      setAccount(remembered);
      offer(remembered.username);
    });
  }, []);

  const forget = () => {
    setAccount(null);
    void clearRememberedAccount();
  };
  const isTyped = account?.username.toLowerCase() === username.trim().toLowerCase();
  return { account: isTyped ? account : null, isKnown, forget };
}
