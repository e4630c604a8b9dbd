/**
 * Offline grants. After a sign-in with the backend, a user may sign in without it for some days.
 * The device then checks their PIN, but not their password.
 */

import { isRecord } from "../base/reading";
import { getBinding } from "./binding";
import { getMaxOfflineGrantDays } from "./grantPolicy";
import {
  type GrantStore,
  grantKeyOf,
  isOfflineGrant,
  pinVersionOf,
  storedGrants,
} from "./grantStore";
import { sessionListeners } from "./listeners";
import { hashPin, verifyPinHash } from "./pinHash";
import { getSession, getSessionUserId } from "./session";
import type { GrantIds, OfflineGrant } from "./types";

export { grantKeyOf, loadGrants } from "./grantStore";

const DAY_MS = 86_400_000;

/** Makes an offline grant without storing it. It holds a hash of the PIN, not the PIN itself. */
export function buildGrant(
  input: GrantIds & { staffPin: string; grantedAt?: string; pinVersion?: unknown },
): OfflineGrant {
  const ids = trimIds(input);
  if (!ids.userId || !ids.terminalId || !ids.deviceId) {
    throw new Error("[session] buildGrant butuh userId+terminalId+deviceId");
  }
  if (!input.staffPin) throw new Error("[session] buildGrant butuh staffPin");
  const issued = Date.parse(input.grantedAt ?? "") || Date.now();
  const { grantedAt, expiresAt } = getValidityDates(issued);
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
  if (!isOfflineGrant(grant)) throw new Error("[session] saveGrant: grant tak lengkap");
  const saved = { ...grant, ...trimIds(grant), pinVersion: pinVersionOf(grant.pinVersion) };
  const key = grantKeyOf(saved);
  updateGrants((store) => ({ grants: { ...store.grants, [key]: saved }, active: key }));
  return saved;
}

/**
 * Returns the grant with these ids. Without ids, returns the active grant: the one that was saved
 * last or, if that was deleted, the only one that is left. null if there is no such grant, or if
 * the stored grants haven't been read yet. The returned grant may have expired.
 */
export function getGrant(ids?: Partial<GrantIds>): OfflineGrant | null {
  const store = storedGrants.get();
  if (ids && (ids.userId || ids.terminalId || ids.deviceId)) {
    return store.grants[grantKeyOf(ids)] ?? null;
  }
  const keys = Object.keys(store.grants);
  // Only changes the value in memory. The next change of the grants stores it, too.
  if (!store.active && keys.length === 1) store.active = keys[0];
  return getActiveGrant();
}

function getActiveGrant(): OfflineGrant | null {
  const { active, grants } = storedGrants.get();
  return (active && grants[active]) || null;
}

export function hasGrants(): boolean {
  return Object.keys(storedGrants.get().grants).length > 0;
}

/**
 * Whether the grant has this PIN, even if the grant has expired. Without ids, the active grant is
 * checked.
 */
export function verifyGrantPin(pin: string, ids?: GrantIds): boolean {
  const grant = ids ? getGrant(ids) : getActiveGrant();
  return grant !== null && pin !== "" && verifyPinHash(pin, grant.staffPinHash);
}

export type GrantProblem = "grant-mismatch" | "no-grant" | "grant-expired";

/**
 * Returns why a user has no valid offline grant for this terminal; null if they have one.
 * "grant-mismatch": one of the ids is missing. Call `loadGrants` first, because stored grants
 * aren't found before they have been read.
 */
export function describeGrantProblem(
  userId: string,
  terminalId: string,
  deviceId: string = getOwnDeviceId(),
): GrantProblem | null {
  const ids = trimIds({ userId, terminalId, deviceId });
  if (!ids.userId || !ids.terminalId || !ids.deviceId) return "grant-mismatch";
  const grant = getGrant(ids);
  if (!grant) return "no-grant";
  return isExpired(grant) ? "grant-expired" : null;
}

export function isGrantValid(userId: string, terminalId: string, deviceId?: string): boolean {
  return describeGrantProblem(userId, terminalId, deviceId) === null;
}

/**
 * Renews the active grant for its full number of days. Returns null if there is none, or if the
 * signed-in user has no valid grant.
 */
export function touchGrant(): OfflineGrant | null {
  const grant = getActiveGrant();
  if (!grant) return null;
  const userId = getSessionUserId();
  const terminalId = getBinding()?.terminalId || getSession()?.terminalId;
  const canRenew =
    userId && terminalId ? isGrantValid(userId, terminalId, getOwnDeviceId()) : !isExpired(grant);
  return canRenew ? saveGrant({ ...grant, ...getValidityDates(Date.now()) }) : null;
}

/**
 * Renews the active grant if it is more than a day old and hasn't expired. If the merchant allows
 * only one day, it is renewed after half a day. Call it when the backend has accepted a request of
 * the user. Without this, users who never sign out would lose the right to sign in offline.
 */
export function renewGrantDaily(): void {
  const age = Math.abs(Date.now() - Date.parse(getActiveGrant()?.grantedAt ?? ""));
  const isFresh = age < Math.min(1, getMaxOfflineGrantDays() / 2) * DAY_MS;
  if (!isFresh) touchGrant();
}

/** Replaces the PIN in all grants of a user, so that they no longer accept the old one. */
export function replaceGrantPin(userId: string, pin: string): void {
  const { salt, hash, iter } = hashPin(pin);
  const staffPinHash = { v: 1, iter, salt, hash, updatedAt: new Date().toISOString() } as const;
  // The backend also adds one to the PIN's version number. 0 stands for an unknown version, and
  // stays.
  const nextPinVersion = ({ pinVersion }: OfflineGrant) => pinVersion && pinVersion + 1;
  updateGrants(({ active, grants }) => ({
    active,
    grants: mapGrants(grants, (grant) =>
      grant.userId === userId
        ? { ...grant, staffPinHash, pinVersion: nextPinVersion(grant) }
        : grant,
    ),
  }));
}

const mapGrants = (
  grants: GrantStore["grants"],
  change: (grant: OfflineGrant) => OfflineGrant,
): GrantStore["grants"] =>
  Object.fromEntries(Object.entries(grants).map(([key, grant]) => [key, change(grant)]));

/** Deletes the grant with these ids; without ids, all grants. */
export function clearGrant(ids?: GrantIds): void {
  if (ids) {
    filterGrants((grant) => grantKeyOf(grant) !== grantKeyOf(ids));
    return;
  }
  storedGrants.clear();
  sessionListeners.notify();
}

export function clearGrantsForDevice(deviceId: string): void {
  const device = deviceId.trim();
  const isOfDevice = (grant: OfflineGrant) => grant.deviceId === device;
  if (!Object.values(storedGrants.get().grants).some(isOfDevice)) return;
  filterGrants((grant) => !isOfDevice(grant));
}

/** Deletes the grants of a user for all terminals. */
export function clearGrantsOfUser(userId: string): void {
  filterGrants((grant) => grant.userId !== userId.trim());
}

function filterGrants(isKept: (grant: OfflineGrant) => boolean): void {
  updateGrants(({ active, grants }) => {
    const remaining = Object.fromEntries(
      Object.entries(grants).filter(([, grant]) => isKept(grant)),
    );
    return { grants: remaining, ...(active && remaining[active] ? { active } : {}) };
  });
}

export function getGrantPinVersion(ids: GrantIds): number | null {
  return getGrant(ids)?.pinVersion ?? null;
}

export function setGrantPinVersion(ids: GrantIds, version: unknown): OfflineGrant | null {
  const grant = getGrant(ids);
  if (!grant) return null;
  const changed = { ...grant, pinVersion: pinVersionOf(version) };
  updateGrants((store) => ({ ...store, grants: { ...store.grants, [grantKeyOf(ids)]: changed } }));
  return changed;
}

function updateGrants(change: (store: GrantStore) => GrantStore): void {
  void storedGrants.update(change);
  sessionListeners.notify();
}

/**
 * Whether the grant has expired. If the merchant has reduced the number of days, that applies to
 * existing grants, too. More days don't extend them.
 */
function isExpired({ grantedAt, expiresAt }: OfflineGrant): boolean {
  const end = Date.parse(expiresAt);
  const issued = Date.parse(grantedAt);
  const limit = Number.isNaN(issued) ? end : issued + getMaxOfflineGrantDays() * DAY_MS;
  return Number.isNaN(end) || Date.now() >= Math.min(end, limit);
}

function getValidityDates(issued: number): Pick<OfflineGrant, "grantedAt" | "expiresAt"> {
  return {
    grantedAt: new Date(issued).toISOString(),
    expiresAt: new Date(issued + getMaxOfflineGrantDays() * DAY_MS).toISOString(),
  };
}

function getOwnDeviceId(): string {
  return getBinding()?.deviceId || getSession()?.deviceId || "";
}

function trimIds({ userId, terminalId, deviceId }: GrantIds): GrantIds {
  return { userId: userId.trim(), terminalId: terminalId.trim(), deviceId: deviceId.trim() };
}
