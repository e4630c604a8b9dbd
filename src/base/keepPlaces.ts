/** What was there stays where it is, since a finger may be above it; the others follow. */
export function keepPlaces<T>(
  before: readonly T[],
  now: readonly T[],
  idOf: (each: T) => string,
): readonly T[] {
  if (before.length === 0) return now;
  const left = new Map(now.map((each) => [idOf(each), each]));
  const kept = before.flatMap((each) => {
    const same = left.get(idOf(each));
    left.delete(idOf(each));
    return same ? [same] : [];
  });
  return [...kept, ...left.values()];
}
