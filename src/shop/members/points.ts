/**
 * Stores the loyalty points and tiers of members as the backend last sent them. The database has no
 * columns for them.
 */

import { logAndReturn } from "../../base/failures";
import { isRecord, type JsonRecord, readCount } from "../../base/reading";
import { getJSON, updateJSON } from "../../base/store";

const POINTS_KEY = "tamboru.member.points";
const TIERS_KEY = "tamboru.member.tiers";

export const loadPoints = () => loadRecord(POINTS_KEY);
export const loadTiers = () => loadRecord(TIERS_KEY);

async function loadRecord(key: string): Promise<JsonRecord> {
  const stored = await getJSON<unknown>(key, {}).catch(() => ({}));
  return isRecord(stored) ? stored : {};
}

export function cacheServerPoints(memberId: string, points: unknown): Promise<void> {
  return savePoints([{ id: memberId, poin: readCount(points) }]);
}

/** Stores the points of several members. Never rejects. */
export async function savePoints(members: readonly { id: string; poin: number }[]): Promise<void> {
  const storedValues = await loadPoints();
  const changed = members.filter(({ id, poin }) => readCount(storedValues[id]) !== poin);
  await storeChanges(POINTS_KEY, Object.fromEntries(changed.map(({ id, poin }) => [id, poin])));
}

/** Stores the tiers of several members. Never rejects. */
export async function saveTiers(members: readonly { id: string; tipe: string }[]): Promise<void> {
  const storedValues = await loadTiers();
  const changed = members.filter(({ id, tipe }) => storedValues[id] !== tipe);
  await storeChanges(TIERS_KEY, Object.fromEntries(changed.map(({ id, tipe }) => [id, tipe])));
}

async function storeChanges(key: string, changed: JsonRecord): Promise<void> {
  if (Object.keys(changed).length === 0) return;
  await updateJSON<unknown>(key, {}, (stored) => ({
    ...(isRecord(stored) ? stored : {}),
    ...changed,
  })).catch(logAndReturn("store the backend's data of members"));
}
