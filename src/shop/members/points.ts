import { noteFailure } from "../../base/failures";
import { isRecord, type JsonRecord, readCount } from "../../base/reading";
import { getJSON, updateJSON } from "../../base/store";

/** The loyalty points that the backend last told of, by member. The database has no place for them. */

const POINTS_KEY = "tamboru.member.points";

export async function loadPoints(): Promise<JsonRecord> {
  const stored = await getJSON<unknown>(POINTS_KEY, {}).catch(() => ({}));
  return isRecord(stored) ? stored : {};
}

export function cacheServerPoints(memberId: string, points: unknown): Promise<void> {
  return keepPoints([{ id: memberId, poin: readCount(points) }]);
}

/** Those of many members at once. Never fails. */
export async function keepPoints(members: readonly { id: string; poin: number }[]): Promise<void> {
  const known = await loadPoints();
  const changed = members.filter(({ id, poin }) => readCount(known[id]) !== poin);
  if (changed.length === 0) return;
  const points = Object.fromEntries(changed.map(({ id, poin }) => [id, poin]));
  await updateJSON<unknown>(POINTS_KEY, {}, (stored) => ({
    ...(isRecord(stored) ? stored : {}),
    ...points,
  })).catch(noteFailure("keep members' points"));
}
