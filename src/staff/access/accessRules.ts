/**
 * Decides who may do what on this device, by the access rules that are pulled with the master data.
 * The reasons are shown to users in messages.
 */

import { initDb, query, queryFirst } from "../../base/db/database";
import { ADMIN_ID } from "../../base/seedIds";
import { getBinding } from "../../session/binding";
import type { GrantProblem } from "../../session/grants";
import { normalizeRole, ROLE_OWNER } from "../../session/roles";
import { hydrateTerminalState } from "../../session/terminal";
import { ACCESS_WILDCARD, SENSITIVE_KEYS } from "./accessKeys";
import { findGrantProblem } from "./terminalAccess";

/** The kind of access rule that decided, the most specific first. "default": there was no rule. */
type RuleLevel = "explicit" | "wildcard" | "role" | "role-wildcard" | "default";

type AccessReason =
  | `${RuleLevel}-${"allow" | "deny"}`
  | GrantProblem
  | "terminal-unbound"
  | "missing-identity"
  /** The user no longer works for the merchant. */
  | "inactive"
  /**
   * The user is the built-in owner, the first account of a new device. That account can't approve
   * any more once the merchant's own owner is known.
   */
  | "built-in"
  /** The access rules couldn't be read. */
  | "db-unready";

type AccessDecision = { ok: boolean; reason: AccessReason };

/**
 * Decides whether a user may do the action `accessKey`. If `findGrantProblem` finds a problem with
 * the offline grants, the action is denied, whatever the rules say.
 */
export async function requireAccess(userId: string, accessKey: string): Promise<AccessDecision> {
  const problem = await findGrantProblem(userId);
  if (problem) return { ok: false, reason: problem };
  try {
    return await decideByRules(userId, accessKey);
  } catch {
    const ok = !SENSITIVE_KEYS.has(accessKey);
    if (ok) warnOfAccessWithoutRule("db-unready", userId, accessKey);
    return { ok, reason: "db-unready" };
  }
}

export async function hasAccess(userId: string, accessKey: string): Promise<boolean> {
  return (await requireAccess(userId, accessKey)).ok;
}

/**
 * Decides whether a user may approve the action `accessKey` with their PIN. Unlike the signed-in
 * user, an approver needs no grant for this terminal.
 */
export async function requireEscalationAccess(
  userId: string,
  accessKey: string,
): Promise<AccessDecision> {
  await hydrateTerminalState();
  if (!getBinding()?.terminalId) return { ok: false, reason: "terminal-unbound" };
  if (userId.trim() === "") return { ok: false, reason: "missing-identity" };
  try {
    if (userId === ADMIN_ID && (await hasMerchantOwner())) return { ok: false, reason: "built-in" };
    return await decideByRules(userId, accessKey);
  } catch {
    return { ok: false, reason: "db-unready" };
  }
}

/**
 * Whether this device knows an owner of the merchant. While it knows none, the built-in owner may
 * approve. Owners who have left count too: otherwise the built-in owner could approve again, with a
 * PIN that was chosen by whoever set up the device.
 */
export async function hasMerchantOwner(): Promise<boolean> {
  await initDb();
  const users = await query<{ role: string | null }>("SELECT role FROM ms_posuser WHERE id <> ?", [
    ADMIN_ID,
  ]);
  return users.some(({ role }) => normalizeRole(role) === ROLE_OWNER);
}

export async function isOwner(userId: string): Promise<boolean> {
  return normalizeRole((await findUser(userId))?.role) === ROLE_OWNER;
}

type StaffRow = { role: string | null; flagActive: number };

async function findUser(userId: string): Promise<StaffRow | null> {
  await initDb();
  return queryFirst<StaffRow>(
    `SELECT role, flagActive FROM ms_posuser
     WHERE id = ? OR username = ? ORDER BY id = ? DESC LIMIT 1`,
    [userId, userId, userId],
  );
}

type RuleRow = { userId: string; accessKey: string; flagAllow: unknown };

/**
 * Applies the most specific rule: one for the user before one for their role, and one for this
 * action before one for all actions. Without a rule, sensitive actions are denied and others
 * allowed. Users who have left may do nothing.
 */
async function decideByRules(userId: string, accessKey: string): Promise<AccessDecision> {
  const user = await findUser(userId);
  if (user?.flagActive === 0) return { ok: false, reason: "inactive" };
  const role = normalizeRole(user?.role);
  const rules = await query<RuleRow>(
    `SELECT userId, accessKey, flagAllow FROM ms_posuseraccess
     WHERE userId IN (?, ?) AND accessKey IN (?, ?) AND flagAllow IS NOT NULL`,
    [userId, role, accessKey, ACCESS_WILDCARD],
  );
  const levels = [
    ["explicit", userId, accessKey],
    ["wildcard", userId, ACCESS_WILDCARD],
    ["role", role, accessKey],
    ["role-wildcard", role, ACCESS_WILDCARD],
  ] as const;
  for (const [level, subject, key] of levels) {
    const rule = rules.find((each) => each.userId === subject && each.accessKey === key);
    if (!rule || subject === "") continue;
    return Number(rule.flagAllow)
      ? { ok: true, reason: `${level}-allow` }
      : { ok: false, reason: `${level}-deny` };
  }
  if (SENSITIVE_KEYS.has(accessKey)) return { ok: false, reason: "default-deny" };
  warnOfAccessWithoutRule("default-allow", userId, accessKey);
  return { ok: true, reason: "default-allow" };
}

let hasWarned = false;

function warnOfAccessWithoutRule(reason: AccessReason, userId: string, accessKey: string): void {
  if (hasWarned) return;
  hasWarned = true;
  console.warn(`[access] fail-open allow (${reason}) user=${userId} key=${accessKey}`);
}
