/** What the last step of a sign-in, the staff PIN, starts from and comes to. */

import { tr } from "../../base/i18n/lookup";
import type { JsonRecord } from "../../base/reading";
import type { TerminalBinding } from "../../session/types";
import { completeOnline, type OnlineSignIn } from "./complete";
import { needServerText } from "./needServerText";
import { refused } from "./refusal";

export type PinStage =
  /** The backend has sent a session, which the PIN releases. */
  | { kind: "online"; username: string; answer: JsonRecord }
  /** The password was right; the session comes with a second request. */
  | { kind: "online-refetch"; username: string; password: string; terminalPin: string }
  /** Without the backend, by the user's offline grant. */
  | { kind: "offline"; username: string; userId: string };

export type PinOutcome =
  | { kind: "done" }
  | { kind: "refused"; text: string }
  /** The sign-in would end somebody else's session on the terminal. */
  | { kind: "takeover"; kickedUserId: string; confirm: () => Promise<PinOutcome> };

/** A right PIN leaves the sign-in itself to be done. */
export type Accepted = { kind: "accepted"; signIn: () => Promise<PinOutcome> };

export type Verdict = PinOutcome | Accepted;

/** The terminal signed in to, and the device that is it. */
export type Place = { context: TerminalBinding; deviceId: string };

export const DONE: PinOutcome = { kind: "done" };
export const wrongPin = () => refused(tr("pin_wrong"));
export const needServer = () => refused(needServerText());

export function acceptOnline(signIn: OnlineSignIn): Accepted {
  return {
    kind: "accepted",
    signIn: async () => {
      try {
        await completeOnline(signIn);
        return DONE;
      } catch {
        return needServer();
      }
    },
  };
}
