import { tr } from "../../base/i18n/lookup";
import { loginErrorOf, outcomeOf, type StaffLoginResult } from "./request";

export type Refusal = { kind: "refused"; text: string; asksTerminalPin?: boolean };

export const refused = (text: string): Refusal => ({ kind: "refused", text });

/** The backend's no, in its own words where it has any; null when it hasn't said no. */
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
