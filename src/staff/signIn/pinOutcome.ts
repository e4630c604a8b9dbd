/** Types and results of the last step of a sign-in, at which the user types the staff PIN. */

import { tr } from "../../base/i18n/lookup";
import type { JsonRecord } from "../../base/reading";
import type { TerminalBinding } from "../../session/types";
import { completeOnline, type OnlineSignIn } from "./completeSignIn";
import { needServerText } from "./needServerText";
import { refuseSignIn } from "./refusal";

export type PinStage =
  /** The backend has sent a session, which is used once the PIN is right. */
  | { kind: "online"; username: string; answer: JsonRecord }
  /** The password was right, but the backend sends the session only after a second request. */
  | { kind: "online-refetch"; username: string; password: string; terminalPin: string }
  /** The backend gave no usable answer. The user needs a valid offline grant to sign in. */
  | { kind: "offline"; username: string; userId: string };

export type PinOutcome =
  | { kind: "done" }
  | { kind: "refused"; text: string }
  /**
   * The PIN is right, but for this sign-in the backend has ended another user's session on this
   * terminal. The screen asks the user whether to go on; `confirm` then signs them in.
   */
  | { kind: "takeover"; kickedUserId: string; confirm: () => Promise<PinOutcome> };

/** The PIN is right. Call `signIn` to sign the user in. */
export type AcceptedPin = { kind: "accepted"; signIn: () => Promise<PinOutcome> };

export type PinCheck = PinOutcome | AcceptedPin;

/** The terminal to which the user signs in, and the id of this device. */
export type SignInPlace = { context: TerminalBinding; deviceId: string };

export const SIGNED_IN: PinOutcome = { kind: "done" };
export const refuseWrongPin = () => refuseSignIn(tr("pin_wrong"));
export const refuseWithoutServer = () => refuseSignIn(needServerText());

export function acceptOnline(signIn: OnlineSignIn): AcceptedPin {
  return {
    kind: "accepted",
    signIn: async () => {
      try {
        await completeOnline(signIn);
        return SIGNED_IN;
      } catch {
        return refuseWithoutServer();
      }
    },
  };
}
