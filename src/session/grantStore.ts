import { isRecord, parseJson } from "../base/reading";
import { createStoredValue } from "../base/storedValue";
import { grantStorage } from "./grantStorage";
import { sessionListeners } from "./listeners";
import type { GrantIds, OfflineGrant } from "./types";

/**
 * The offline grants by their key. `active`: the key of the grant that is used if a caller gives no
 * ids. Usually, that is the grant that was saved last.
 */
export type GrantStore = {
  grants: Readonly<Record<string, OfflineGrant>>;
  active?: string;
};

export const storedGrants = createStoredValue<GrantStore>({
  key: "tamboru.session.grant",
  storage: grantStorage,
  initial: { grants: {} },
  parse: (text) => readStore(parseJson(text)),
  format,
  onLoaded: (store, text) => {
    // Earlier versions stored a single grant. This stores it in the present form.
    if (format(store) !== text) storedGrants.set(store);
    if (store.active) sessionListeners.notify();
  },
});

function format({ grants, active }: GrantStore): string {
  return JSON.stringify({ v: 1, grants, active });
}

/**
 * Resolves when the stored grants have been read, or can't be read at the moment. Before that,
 * `getGrant` doesn't find them.
 */
export const loadGrants = storedGrants.load;

export function grantKeyOf({ userId = "", terminalId = "", deviceId = "" }: Partial<GrantIds>) {
  return [userId, terminalId, deviceId].map((id) => id.trim()).join("|");
}

export function isOfflineGrant(value: unknown): value is OfflineGrant {
  if (!isRecord(value) || !isRecord(value.staffPinHash)) return false;
  const { salt, hash, iter } = value.staffPinHash;
  const ids = [value.userId, value.terminalId, value.deviceId];
  return (
    [...ids, salt, hash].every((text) => typeof text === "string" && text.trim() !== "") &&
    typeof iter === "number" &&
    iter > 0 &&
    typeof value.grantedAt === "string" &&
    typeof value.expiresAt === "string"
  );
}

/**
 * Reads the version number of a PIN, as the backend counts it. Accepts a number or a text with a
 * number. Returns 0 for anything else.
 */
export function pinVersionOf(value: unknown): number {
  const isText = typeof value === "string" && value.trim() !== "";
  const version = typeof value === "number" || isText ? Math.floor(Number(value)) : 0;
  return Number.isFinite(version) ? Math.max(0, version) : 0;
}

function readStore(value: unknown): GrantStore | undefined {
  if (isOfflineGrant(value)) {
    const key = grantKeyOf(value);
    return { grants: { [key]: value }, active: key };
  }
  if (!isRecord(value) || !isRecord(value.grants)) return undefined;
  const grants = Object.fromEntries(
    Object.entries(value.grants).filter((entry): entry is [string, OfflineGrant] =>
      isOfflineGrant(entry[1]),
    ),
  );
  const { active } = value;
  return typeof active === "string" && grants[active] ? { grants, active } : { grants };
}
