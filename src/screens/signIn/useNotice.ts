import { useEffect, useState } from "react";
import type { PendingPin } from "../../lib/signIn/pendingPin";
import { consumeKickNotice, subscribeKickNotice } from "../../session/kickNotice";

/** Why the user finds themselves here, or what their sign-in has brought about. */
export function useNotice(pending: PendingPin | null) {
  const [notice, setNotice] = useState("");
  useEffect(() => {
    const take = () => {
      const text = consumeKickNotice();
      if (text) setNotice(text);
    };
    take();
    return subscribeKickNotice(take);
  }, []);
  useEffect(() => {
    if (pending?.notice) setNotice(pending.notice);
  }, [pending]);
  return [notice, setNotice] as const;
}
