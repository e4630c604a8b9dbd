import { localMidnight } from "../../base/time/days";

/** Today, yesterday, or today with the six days before it. */
export const RECAP_RANGES = ["Hari Ini", "Kemarin", "7 Hari"] as const;
export type RecapRange = (typeof RECAP_RANGES)[number];

/** The beginning and the end of a period, as ISO times. `until` itself is no longer part of it. */
export type Period = { since: string; until: string };

export function rangeBounds(range: RecapRange): Period {
  const now = new Date();
  const [from, to] = {
    "Hari Ini": [0, 1],
    Kemarin: [-1, 0],
    "7 Hari": [-6, 1],
  }[range] as [number, number];
  const at = (days: number) => localMidnight(days, now).toISOString();
  return { since: at(from), until: at(to) };
}
