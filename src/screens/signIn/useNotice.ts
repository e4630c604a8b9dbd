import { useEffect, useState } from "react";
import { consumeKickNotice, subscribeKickNotice } from "../../session/kickNotice";
import { isLoggedIn } from "../../session/session";
import type { PendingPin } from "../../staff/signIn/pendingPin";

/** Why the user finds themselves here, or what their sign-in has brought about. */
export function useNotice(pending: PendingPin | null) {
  const [notice, setNotice] = useState("");
  useEffect(() => {
    // A screen that stands above a session goes with it, and the notice would go too.
    if (isLoggedIn()) return;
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
