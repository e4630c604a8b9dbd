import { useEffect, useState } from "react";
import { consumeKickNotice, subscribeKickNotice } from "../../session/kickNotice";
import { isLoggedIn } from "../../session/session";
import type { PendingSignIn } from "../../staff/signIn/pendingPin";

/**
 * The message above the sign-in form: why the last user was signed out, or a notice about the
 * current sign-in.
 */
export function useSignInNotice(pending: PendingSignIn | null) {
  const [notice, setNotice] = useState("");
  useEffect(() => {
    // If a user is still signed in, this screen closes when their session ends. The message is left
    // for the next login screen, because it would be lost here.
    if (isLoggedIn()) return;
    const showKickNotice = () => {
      const text = consumeKickNotice();
      if (text) setNotice(text);
    };
    showKickNotice();
    return subscribeKickNotice(showKickNotice);
  }, []);
  useEffect(() => {
    if (pending?.notice) setNotice(pending.notice);
  }, [pending]);
  return [notice, setNotice] as const;
}
