/**
 * Who may do what on this device. The rules come with the master data; the reasons stand in messages
 * that users see.
 */

import { initDb, query, queryFirst } from "../../base/db/database";
import { ADMIN_ID } from "../../base/seedIds";
import { getBinding } from "../../session/binding";
import type { GrantProblem } from "../../session/grants";
import { normalizeRole, ROLE_OWNER } from "../../session/roles";
import { hydrateTerminalState } from "../../session/terminal";
import { ACCESS_WILDCARD, SENSITIVE_KEYS } from "./accessKeys";
import { findGrantProblem } from "./terminalAccess";

type RuleLevel = "explicit" | "wildcard" | "role" | "role-wildcard" | "default";

type AccessReason =
  | `${RuleLevel}-${"allow" | "deny"}`
  | GrantProblem
  | "terminal-unbound"
  | "missing-identity"
  /** Somebody who has left the merchant. */
  | "inactive"
  /** The built-in owner, where the merchant has one of its own. */
  | "built-in"
  /** The rules couldn't be read. */
  | "db-unready";

type AccessDecision = { ok: boolean; reason: AccessReason };

/** May the signed-in user do this? A device without a grant in force refuses before any rule. */
export async function requireAccess(userId: string, accessKey: string): Promise<AccessDecision> {
  const problem = await findGrantProblem(userId);
  if (problem) return { ok: false, reason: problem };
  try {
    return await decideByRules(userId, accessKey);
  } catch {
    const ok = !SENSITIVE_KEYS.has(accessKey);
    if (ok) warnOfUnruledAccess("db-unready", userId, accessKey);
    return { ok, reason: "db-unready" };
  }
}

export async function hasAccess(userId: string, accessKey: string): Promise<boolean> {
  return (await requireAccess(userId, accessKey)).ok;
}

/** May the person whose PIN was just typed consent to this? They need no grant of their own here. */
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
 * Until the merchant's owner is known here, the built-in one consents. Whoever sets up the device chooses that
 * one's PIN, so it must not come back when an owner leaves.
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
  warnOfUnruledAccess("default-allow", userId, accessKey);
  return { ok: true, reason: "default-allow" };
}

let warned = false;

function warnOfUnruledAccess(reason: AccessReason, userId: string, accessKey: string): void {
  if (warned) return;
  warned = true;
  console.warn(`[access] fail-open allow (${reason}) user=${userId} key=${accessKey}`);
}
