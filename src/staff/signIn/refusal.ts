import { tr } from "../../base/i18n/lookup";
import { loginErrorOf, outcomeOf, type StaffLoginResult } from "./request";

/**
 * A refused sign-in with its message. `asksTerminalPin`: the form must also ask for the terminal's
 * PIN.
 */
export type Refusal = { kind: "refused"; text: string; asksTerminalPin?: boolean };

export const refused = (text: string): Refusal => ({ kind: "refused", text });

/**
 * Returns the backend's refusal, with its own message if it sent one. Returns null if the backend
 * hasn't refused.
 */
export function refusalOf(result: StaffLoginResult): Refusal | null {
  const text = loginErrorOf(result).message || tr("login_fail");
  switch (outcomeOf(result)) {
    case "rejected":
      return refused(tr("login_fail"));
    case "conflict":
      return refused(text);
    case "terminalPin":
      return { ...refused(text), asksTerminalPin: true };
    default:
      return null;
  }
}
