/**
 * Offline grants: who once signed in with the backend may come back without it, with the PIN alone,
 * for some days.
 */

import { isRecord } from "../base/reading";
import { getBinding } from "./binding";
import { getMaxOfflineGrantDays } from "./grantPolicy";
import { type GrantStore, grantKeyOf, grants, isGrant, pinVersionOf } from "./grantStore";
import { sessionListeners } from "./listeners";
import { hashPin, verifyPinHash } from "./pinHash";
import { getSession, getSessionUser } from "./session";
import type { GrantIds, OfflineGrant } from "./types";

export { grantKeyOf, loadGrants } from "./grantStore";

const DAY_MS = 86_400_000;

/** Makes a grant without storing it. Of the PIN it holds a hash. */
export function buildGrant(
  input: GrantIds & { staffPin: string; grantedAt?: string; pinVersion?: unknown },
): OfflineGrant {
  const ids = trimmedIds(input);
  if (!ids.userId || !ids.terminalId || !ids.deviceId) {
    throw new Error("[session] buildGrant butuh userId+terminalId+deviceId");
  }
  if (!input.staffPin) throw new Error("[session] buildGrant butuh staffPin");
  const issued = Date.parse(input.grantedAt ?? "") || Date.now();
  const { grantedAt, expiresAt } = termFrom(issued);
  const { salt, hash, iter } = hashPin(input.staffPin);
  return {
    ...ids,
    staffPinHash: { v: 1, iter, salt, hash, updatedAt: grantedAt },
    grantedAt,
    expiresAt,
    pinVersion: pinVersionOf(input.pinVersion),
  };
}

/** Stores a grant and makes it the active one. */
export function saveGrant(grant: OfflineGrant): OfflineGrant {
  const given: unknown = grant;
  const secrets = isRecord(given) ? [given.staffPin, given.pin, given.password] : [];
  if (secrets.some((secret) => typeof secret === "string")) {
    throw new Error("[session] saveGrant menolak plaintext PIN/password — pakai buildGrant");
  }
  if (!isGrant(grant)) throw new Error("[session] saveGrant: grant tak lengkap");
  const saved = { ...grant, ...trimmedIds(grant), pinVersion: pinVersionOf(grant.pinVersion) };
  const key = grantKeyOf(saved);
  update((store) => ({ grants: { ...store.grants, [key]: saved }, active: key }));
  return saved;
}

/** Without ids: the active grant, or the only one there is. */
export function getGrant(ids?: Partial<GrantIds>): OfflineGrant | null {
  const store = grants.get();
  if (ids && (ids.userId || ids.terminalId || ids.deviceId)) {
    return store.grants[grantKeyOf(ids)] ?? null;
  }
  const keys = Object.keys(store.grants);
  // In memory alone: what is stored names a grant that somebody saved last.
  if (!store.active && keys.length === 1) store.active = keys[0];
  return activeGrant();
}

function activeGrant(): OfflineGrant | null {
  const { active, grants: stored } = grants.get();
  return (active && stored[active]) || null;
}

export function hasGrants(): boolean {
  return Object.keys(grants.get().grants).length > 0;
}

export function verifyGrantPin(pin: string, ids?: GrantIds): boolean {
  const grant = ids ? getGrant(ids) : activeGrant();
  return grant !== null && pin !== "" && verifyPinHash(pin, grant.staffPinHash);
}

export type GrantProblem = "grant-mismatch" | "no-grant" | "grant-expired";

/** Why a user may not sign in offline here; null when they may. */
export function describeGrantProblem(
  userId: string,
  terminalId: string,
  deviceId: string = ownDeviceId(),
): GrantProblem | null {
  const ids = trimmedIds({ userId, terminalId, deviceId });
  if (!ids.userId || !ids.terminalId || !ids.deviceId) return "grant-mismatch";
  const grant = getGrant(ids);
  if (!grant) return "no-grant";
  return isOver(grant) ? "grant-expired" : null;
}

export function isGrantValid(userId: string, terminalId: string, deviceId?: string): boolean {
  return describeGrantProblem(userId, terminalId, deviceId) === null;
}

/** Counts the days of the active grant anew, as long as it still holds for the user who is here. */
export function touchGrant(): OfflineGrant | null {
  const grant = activeGrant();
  if (!grant) return null;
  const userId = getSessionUser();
  const terminalId = getBinding()?.terminalId || getSession()?.terminalId;
  const mayRenew =
    userId && terminalId ? isGrantValid(userId, terminalId, ownDeviceId()) : !isOver(grant);
  return mayRenew ? saveGrant({ ...grant, ...termFrom(Date.now()) }) : null;
}

/**
 * The backend still knows the user, who would otherwise lose the right to be here without it while they are
 * always signed in. Once a day is enough, unless the merchant allows no more than that.
 */
export function keepGrantFresh(): void {
  const age = Math.abs(Date.now() - Date.parse(activeGrant()?.grantedAt ?? ""));
  const isFresh = age < Math.min(1, getMaxOfflineGrantDays() / 2) * DAY_MS;
  if (!isFresh) touchGrant();
}

/** A user who has a new PIN comes back with it, and no longer with the old one. */
export function changeGrantPin(userId: string, pin: string): void {
  const { salt, hash, iter } = hashPin(pin);
  const staffPinHash = { v: 1, iter, salt, hash, updatedAt: new Date().toISOString() } as const;
  // The backend counts the new PIN too, unless it never hears of it.
  const next = ({ pinVersion }: OfflineGrant) => pinVersion && pinVersion + 1;
  update(({ active, grants: stored }) => ({
    active,
    grants: mapGrants(stored, (grant) =>
      grant.userId === userId ? { ...grant, staffPinHash, pinVersion: next(grant) } : grant,
    ),
  }));
}

const mapGrants = (
  stored: GrantStore["grants"],
  change: (grant: OfflineGrant) => OfflineGrant,
): GrantStore["grants"] =>
  Object.fromEntries(Object.entries(stored).map(([key, grant]) => [key, change(grant)]));

/** Without ids it removes all grants. */
export function clearGrant(ids?: GrantIds): void {
  if (ids) {
    keepGrants((grant) => grantKeyOf(grant) !== grantKeyOf(ids));
    return;
  }
  grants.clear();
  sessionListeners.notify();
}

export function clearGrantsForDevice(deviceId: string): void {
  const device = deviceId.trim();
  const isOfDevice = (grant: OfflineGrant) => grant.deviceId === device;
  if (!Object.values(grants.get().grants).some(isOfDevice)) return;
  keepGrants((grant) => !isOfDevice(grant));
}

/** On whichever terminal they were made. */
export function clearGrantsOfUser(userId: string): void {
  keepGrants((grant) => grant.userId !== userId.trim());
}

function keepGrants(isKept: (grant: OfflineGrant) => boolean): void {
  update(({ active, grants: stored }) => {
    const kept = Object.fromEntries(Object.entries(stored).filter(([, grant]) => isKept(grant)));
    return { grants: kept, ...(active && kept[active] ? { active } : {}) };
  });
}

export function getGrantPinVersion(ids: GrantIds): number | null {
  return getGrant(ids)?.pinVersion ?? null;
}

export function setGrantPinVersion(ids: GrantIds, version: unknown): OfflineGrant | null {
  const grant = getGrant(ids);
  if (!grant) return null;
  const changed = { ...grant, pinVersion: pinVersionOf(version) };
  update((store) => ({ ...store, grants: { ...store.grants, [grantKeyOf(ids)]: changed } }));
  return changed;
}

function update(change: (store: GrantStore) => GrantStore): void {
  void grants.update(change);
  sessionListeners.notify();
}

/** A shorter policy ends grants that are stored already; a longer one never prolongs them. */
function isOver({ grantedAt, expiresAt }: OfflineGrant): boolean {
  const end = Date.parse(expiresAt);
  const issued = Date.parse(grantedAt);
  const limit = Number.isNaN(issued) ? end : issued + getMaxOfflineGrantDays() * DAY_MS;
  return Number.isNaN(end) || Date.now() >= Math.min(end, limit);
}

function termFrom(issued: number): Pick<OfflineGrant, "grantedAt" | "expiresAt"> {
  return {
    grantedAt: new Date(issued).toISOString(),
    expiresAt: new Date(issued + getMaxOfflineGrantDays() * DAY_MS).toISOString(),
  };
}

function ownDeviceId(): string {
  return getBinding()?.deviceId || getSession()?.deviceId || "";
}

function trimmedIds({ userId, terminalId, deviceId }: GrantIds): GrantIds {
  return { userId: userId.trim(), terminalId: terminalId.trim(), deviceId: deviceId.trim() };
}
