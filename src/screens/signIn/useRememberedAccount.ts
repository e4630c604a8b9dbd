import { useEffect, useState } from "react";
import {
  clearRememberedAccount,
  loadRememberedAccount,
  type RememberedAccount,
} from "../../session/rememberedAccount";
import { whenLoaded } from "../../ui/whenLoaded";

/**
 * Reads the last account that signed in on this device. `account` is null until it has been read,
 * if none is remembered, or if another user name is typed. `isKnown`: whether the account has been
 * read. `offer`: called once with the remembered user name, if there is one.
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
