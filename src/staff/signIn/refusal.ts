import { tr } from "../../base/i18n/lookup";
import { loginErrorOf, readLoginOutcome, type StaffLoginResult } from "./staffLogin";

/**
 * A refused sign-in. `text`: the message for the user; empty if the attempt was cancelled
 * meanwhile. `asksTerminalPin`: the form must also ask for the terminal's PIN.
 */
export type Refusal = { kind: "refused"; text: string; asksTerminalPin?: boolean };

export const refuseSignIn = (text: string): Refusal => ({ kind: "refused", text });

/**
 * Returns the refusal to show; null if the answer isn't a clear refusal. If another user holds the
 * terminal, or if its PIN is needed, the message is the backend's own, as far as it sent one.
 */
export function findRefusal(result: StaffLoginResult): Refusal | null {
  const text = loginErrorOf(result).message || tr("login_fail");
  switch (readLoginOutcome(result)) {
    case "rejected":
      return refuseSignIn(tr("login_fail"));
    case "conflict":
      return refuseSignIn(text);
    case "terminalPin":
      return { ...refuseSignIn(text), asksTerminalPin: true };
    default:
      return null;
  }
}
