/** The first step of a sign-in: the user name and the password. */

import { getApiMode } from "../../backend/api/apiMode";
import { tr } from "../../base/i18n/lookup";
import { whenSeedReady } from "../../base/seedReady";
import { describeGrantProblem } from "../../session/grants";
import type { TerminalBinding } from "../../session/types";
import {
  hasTakenTerminalOver,
  type LoginBranch,
  type LoginTerminal,
  normBranches,
  normTerminals,
} from "./answer";
import { lookupLocalUserIdAfterSeed } from "./localUser";
import { needServerText } from "./needServerText";
import { openPinStage } from "./pendingPin";
import { findRefusal, type Refusal, refuseSignIn } from "./refusal";
import { callStaffLogin, isExplicitReject, mustPickTerminal, readLoginOutcome } from "./staffLogin";
import { deviceIdOf, resolveTermCtx } from "./terminalContext";

export type PasswordForm = { username: string; password: string; terminalPin: string };

/**
 * The branches and terminals at which the account may sign in, for a device that isn't bound to a
 * terminal. The user chooses a terminal, and the device is then bound to it.
 */
export type PickStage = {
  username: string;
  password: string;
  deviceId: string;
  branches: LoginBranch[];
  terminals: LoginTerminal[];
};

/**
 * Why the user can't sign in now. "unbound": this device isn't bound to a terminal.
 * "grant-expired": the backend gave no usable answer, and the user's offline grant has expired.
 */
export type LoginBlock = "unbound" | "grant-expired";

export type PasswordOutcome =
  /** The user has to type the staff PIN next. `online`: the backend has accepted the password. */
  | { kind: "pin"; online: boolean }
  | { kind: "pick"; stage: PickStage }
  /** The password is shorter than any can be, so nothing was sent. */
  | { kind: "tooShort" }
  | Refusal
  | { kind: "blocked"; block: LoginBlock };

const MIN_PASSWORD_LENGTH = 4;

/**
 * Sends the user name and password to the backend. If there is no usable answer, a user with a
 * valid offline grant goes on to the PIN, and nobody checks the password. Never rejects.
 */
export async function submitPassword(
  typed: PasswordForm,
  signal: AbortSignal,
): Promise<PasswordOutcome> {
  // Keyboards often add blanks after a name. In a password, blanks may be meant.
  const { password } = typed;
  const form = { username: typed.username.trim(), password, terminalPin: typed.terminalPin.trim() };
  if (password.length < MIN_PASSWORD_LENGTH) return { kind: "tooShort" };
  try {
    await whenSeedReady();
    const context = await resolveTermCtx();
    return context
      ? await signInToTerminal(context, form, signal)
      : await findTerminalsToPick(form, signal);
  } catch {
    return refuseSignIn(needServerText());
  }
}

async function signInToTerminal(
  context: TerminalBinding,
  { username, password, terminalPin }: PasswordForm,
  signal: AbortSignal,
): Promise<PasswordOutcome> {
  const deviceId = await deviceIdOf(context);
  const result = await callStaffLogin(
    {
      username,
      password,
      deviceId,
      terminalCode: context.terminalCode,
      ...(terminalPin ? { terminalPin } : {}),
    },
    { signal },
  );
  // The screen was closed, or a newer attempt has replaced this one.
  if (signal.aborted) return refuseSignIn("");
  switch (readLoginOutcome(result)) {
    case "session": {
      const notice = hasTakenTerminalOver(result.body) ? tr("kicked_msg") : "";
      openPinStage({ kind: "online", username, answer: result.body }, notice);
      return { kind: "pin", online: true };
    }
    case "credential":
      openPinStage({ kind: "online-refetch", username, password, terminalPin });
      return { kind: "pin", online: true };
    default:
      return findRefusal(result) ?? signInByGrant(username, context.terminalId, deviceId, signal);
  }
}

async function signInByGrant(
  username: string,
  terminalId: string,
  deviceId: string,
  signal: AbortSignal,
): Promise<PasswordOutcome> {
  const userId = await lookupLocalUserIdAfterSeed(username);
  if (signal.aborted) return refuseSignIn("");
  const problem = userId ? describeGrantProblem(userId, terminalId, deviceId) : "no-grant";
  if (problem === "grant-expired") return { kind: "blocked", block: problem };
  if (problem) return refuseSignIn(needServerText());
  openPinStage({ kind: "offline", username, userId });
  return { kind: "pin", online: false };
}

/**
 * Asks the backend at which terminals the account may sign in. For a device that isn't bound to a
 * terminal.
 */
async function findTerminalsToPick(
  { username, password }: PasswordForm,
  signal: AbortSignal,
): Promise<PasswordOutcome> {
  const unbound: PasswordOutcome = { kind: "blocked", block: "unbound" };
  if (getApiMode() === "local") return unbound;
  const deviceId = await deviceIdOf(null);
  const result = await callStaffLogin({ username, password, deviceId }, { signal });
  if (!mustPickTerminal(result)) {
    if (isExplicitReject(result)) return refuseSignIn(tr("login_fail"));
    return result.reached ? unbound : refuseSignIn(needServerText());
  }
  const branches = normBranches(result.body.branches);
  const terminals = normTerminals(result.body.terminals);
  if (branches.length === 0 || terminals.length === 0) return refuseSignIn(needServerText());
  return { kind: "pick", stage: { username, password, deviceId, branches, terminals } };
}
