/** Whether a user may work on this terminal, by the offline grant that each sign-in leaves. */

import { getBinding } from "../../session/binding";
import { getMaxOfflineGrantDays } from "../../session/grantPolicy";
import { describeGrantProblem, type GrantProblem, getGrant } from "../../session/grants";
import { getSession } from "../../session/session";
import { hydrateTerminalState } from "../../session/terminal";

type TerminalAccess =
  { ok: true; reason: "grant-valid" } | { ok: false; reason: GrantProblem | "missing-identity" };

/** Without a device id, this device is meant. */
export async function requireTerminalAccess(
  userId: string,
  terminalId: string,
  deviceId?: string,
): Promise<TerminalAccess> {
  const user = userId.trim();
  const terminal = terminalId.trim();
  if (user === "" || terminal === "") return refuse("missing-identity", user, terminal);
  await hydrateTerminalState();
  const problem = findProblem(user, terminal, deviceId?.trim() || undefined);
  return problem ? refuse(problem, user, terminal) : { ok: true, reason: "grant-valid" };
}

export async function hasTerminalAccess(
  userId: string,
  terminalId: string,
  deviceId?: string,
): Promise<boolean> {
  return (await requireTerminalAccess(userId, terminalId, deviceId)).ok;
}

/** Why the grants on this device keep a user from every guarded action; null when they don't. */
export async function findGrantProblem(userId: string): Promise<GrantProblem | null> {
  await hydrateTerminalState();
  const terminalId = getBinding()?.terminalId;
  if (!getGrant()) return terminalId ? "no-grant" : null;
  if (!terminalId) return "grant-mismatch";
  const problem = findProblem(userId, terminalId);
  // The active grant may be another user's.
  return problem === "no-grant" ? null : problem;
}

function findProblem(userId: string, terminalId: string, deviceId?: string): GrantProblem | null {
  const problem = describeGrantProblem(userId, terminalId, deviceId);
  // Where the merchant allows no day offline, every grant is over at once. That must not keep out
  // those who have signed in with the backend.
  const isExempt = getMaxOfflineGrantDays() === 0 && isOnline(userId);
  return problem === "grant-expired" && isExempt ? null : problem;
}

function isOnline(userId: string): boolean {
  const session = getSession();
  return !!session && !session.offline && [session.userId, session.username].includes(userId);
}

const warnedOf = new Set<string>();

function refuse(
  reason: GrantProblem | "missing-identity",
  userId: string,
  terminalId: string,
): TerminalAccess {
  if (!warnedOf.has(reason)) {
    warnedOf.add(reason);
    const who = `user=${userId || "?"} terminal=${terminalId || "?"}`;
    console.warn(`[access] terminal-access deny (${reason}) ${who}`);
  }
  return { ok: false, reason };
}
