import { isRecord, type JsonRecord, readCount } from "../../base/reading";
import { getJSON, updateJSON } from "../../base/store";

/** The loyalty points that the backend last told of, by member. The database has no place for them. */

const POINTS_KEY = "tamboru.member.points";

export async function loadPoints(): Promise<JsonRecord> {
  const stored = await getJSON<unknown>(POINTS_KEY, {}).catch(() => ({}));
  return isRecord(stored) ? stored : {};
}

export async function cacheServerPoints(memberId: string, points: unknown): Promise<void> {
  const count = readCount(points);
  if (readCount((await loadPoints())[memberId]) === count) return;
  await updateJSON<unknown>(POINTS_KEY, {}, (stored) => ({
    ...(isRecord(stored) ? stored : {}),
    [memberId]: count,
  })).catch(() => {});
}
