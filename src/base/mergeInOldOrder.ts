/**
 * Returns the items of `now` in the sequence in which they were shown before; added items follow at
 * the end. So the items aren't sorted anew while the user is about to tap one. `before`: the items
 * as they were shown.
 */
export function mergeInOldOrder<T>(
  before: readonly T[],
  now: readonly T[],
  idOf: (each: T) => string,
): readonly T[] {
  if (before.length === 0) return now;
  const remaining = new Map(now.map((each) => [idOf(each), each]));
  const stillListed = before.flatMap((each) => {
    const same = remaining.get(idOf(each));
    remaining.delete(idOf(each));
    return same ? [same] : [];
  });
  return [...stillListed, ...remaining.values()];
}
