/** The first step of a sign-in: user name and password. */

import { getApiMode } from "../../backend/api/apiMode";
import { tr } from "../../base/i18n/lookup";
import { whenSeedReady } from "../../base/seedReady";
import { describeGrantProblem } from "../../session/grants";
import type { TerminalBinding } from "../../session/types";
import {
  type LoginBranch,
  type LoginTerminal,
  normBranches,
  normTerminals,
  tookTerminalOver,
} from "./answer";
import { lookupLocalUserIdAfterSeed } from "./localUser";
import { needServerText } from "./needServerText";
import { openPinStage } from "./pendingPin";
import { type Refusal, refusalOf, refused } from "./refusal";
import { callStaffLogin, isExplicitReject, mustPickTerminal, outcomeOf } from "./request";
import { deviceIdOf, resolveTermCtx } from "./terminalContext";

export type PasswordForm = { username: string; password: string; terminalPin: string };

/** The account fits several places: the device has to choose which terminal it becomes. */
export type PickStage = {
  username: string;
  password: string;
  deviceId: string;
  branches: LoginBranch[];
  terminals: LoginTerminal[];
};

/** What stands in the way of any sign-in here, whatever is typed. */
export type LoginBlock = "unbound" | "grant-expired";

export type PasswordOutcome =
  /** The staff PIN comes next. Online the password has done its part. */
  | { kind: "pin"; online: boolean }
  | { kind: "pick"; stage: PickStage }
  /** No password is that short, so nobody was asked. */
  | { kind: "tooShort" }
  | Refusal
  | { kind: "blocked"; block: LoginBlock };

const MIN_PASSWORD_LENGTH = 4;

/** It never fails. */
export async function submitPassword(
  typed: PasswordForm,
  signal: AbortSignal,
): Promise<PasswordOutcome> {
  // Blanks around a name slip in with every keyboard; in a password they may be meant.
  const { password } = typed;
  const form = { username: typed.username.trim(), password, terminalPin: typed.terminalPin.trim() };
  if (password.length < MIN_PASSWORD_LENGTH) return { kind: "tooShort" };
  try {
    await whenSeedReady();
    const context = await resolveTermCtx();
    return context ? await signInTo(context, form, signal) : await findTerminal(form, signal);
  } catch {
    return refused(needServerText());
  }
}

async function signInTo(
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
  // The screen has gone, or another attempt has taken the place of this one.
  if (signal.aborted) return refused("");
  switch (outcomeOf(result)) {
    case "session": {
      const notice = tookTerminalOver(result.body) ? tr("kicked_msg") : "";
      openPinStage({ kind: "online", username, answer: result.body }, notice);
      return { kind: "pin", online: true };
    }
    case "credential":
      openPinStage({ kind: "online-refetch", username, password, terminalPin });
      return { kind: "pin", online: true };
    default:
      return refusalOf(result) ?? signInByGrant(username, context.terminalId, deviceId, signal);
  }
}

async function signInByGrant(
  username: string,
  terminalId: string,
  deviceId: string,
  signal: AbortSignal,
): Promise<PasswordOutcome> {
  const userId = await lookupLocalUserIdAfterSeed(username);
  if (signal.aborted) return refused("");
  const problem = userId ? describeGrantProblem(userId, terminalId, deviceId) : "no-grant";
  if (problem === "grant-expired") return { kind: "blocked", block: problem };
  if (problem) return refused(needServerText());
  openPinStage({ kind: "offline", username, userId });
  return { kind: "pin", online: false };
}

/** On a device that belongs to no terminal the backend tells where the account may sign in. */
async function findTerminal(
  { username, password }: PasswordForm,
  signal: AbortSignal,
): Promise<PasswordOutcome> {
  const unbound: PasswordOutcome = { kind: "blocked", block: "unbound" };
  if (getApiMode() === "local") return unbound;
  const deviceId = await deviceIdOf(null);
  const result = await callStaffLogin({ username, password, deviceId }, { signal });
  if (!mustPickTerminal(result)) {
    if (isExplicitReject(result)) return refused(tr("login_fail"));
    return result.reached ? unbound : refused(needServerText());
  }
  const branches = normBranches(result.body.branches);
  const terminals = normTerminals(result.body.terminals);
  if (branches.length === 0 || terminals.length === 0) return refused(needServerText());
  return { kind: "pick", stage: { username, password, deviceId, branches, terminals } };
}
