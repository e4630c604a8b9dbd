/**
 * Decides whether a user may work on this terminal, by the grant that each sign-in stores on the
 * device.
 */

import { getBinding } from "../../session/binding";
import { getMaxOfflineGrantDays } from "../../session/grantPolicy";
import { describeGrantProblem, type GrantProblem, getGrant } from "../../session/grants";
import { getSession } from "../../session/session";
import { hydrateTerminalState } from "../../session/terminal";

type TerminalAccess =
  { ok: true; reason: "grant-valid" } | { ok: false; reason: GrantProblem | "missing-identity" };

/**
 * Checks whether the user may work on the terminal. Even while the backend can be reached, this
 * needs the grant that a sign-in stores. `deviceId`: this device if omitted.
 */
export async function requireTerminalAccess(
  userId: string,
  terminalId: string,
  deviceId?: string,
): Promise<TerminalAccess> {
  const user = userId.trim();
  const terminal = terminalId.trim();
  if (user === "" || terminal === "") return denyAccess("missing-identity", user, terminal);
  await hydrateTerminalState();
  const problem = findProblem(user, terminal, deviceId?.trim() || undefined);
  return problem ? denyAccess(problem, user, terminal) : { ok: true, reason: "grant-valid" };
}

export async function hasTerminalAccess(
  userId: string,
  terminalId: string,
  deviceId?: string,
): Promise<boolean> {
  return (await requireTerminalAccess(userId, terminalId, deviceId)).ok;
}

/**
 * Returns why the grants that are stored on this device forbid a user every action; null if they
 * don't. A missing grant is no reason if a colleague has one here.
 */
export async function findGrantProblem(userId: string): Promise<GrantProblem | null> {
  await hydrateTerminalState();
  const terminalId = getBinding()?.terminalId;
  if (!getGrant()) return terminalId ? "no-grant" : null;
  if (!terminalId) return "grant-mismatch";
  const problem = findProblem(userId, terminalId);
  // This device has a grant, but not of this user. That alone is no reason to deny access.
  return problem === "no-grant" ? null : problem;
}

function findProblem(userId: string, terminalId: string, deviceId?: string): GrantProblem | null {
  const problem = describeGrantProblem(userId, terminalId, deviceId);
  // If the merchant allows no offline days, a grant has expired as soon as it is stored. Users who
  // have signed in with the backend may still work.
  const isExempt = getMaxOfflineGrantDays() === 0 && isSignedInOnline(userId);
  return problem === "grant-expired" && isExempt ? null : problem;
}

function isSignedInOnline(userId: string): boolean {
  const session = getSession();
  return !!session && !session.offline && [session.userId, session.username].includes(userId);
}

const loggedReasons = new Set<string>();

function denyAccess(
  reason: GrantProblem | "missing-identity",
  userId: string,
  terminalId: string,
): TerminalAccess {
  if (!loggedReasons.has(reason)) {
    loggedReasons.add(reason);
    const who = `user=${userId || "?"} terminal=${terminalId || "?"}`;
    console.warn(`[access] terminal-access deny (${reason}) ${who}`);
  }
  return { ok: false, reason };
}
