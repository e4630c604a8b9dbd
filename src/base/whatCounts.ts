/** The fields without those that don't count: empty texts, amounts of 0, what is missing. */
export function whatCounts<T extends object>(fields: T): Partial<T> {
  const entries = Object.entries(fields).filter(([, value]) => Boolean(value));
  return Object.fromEntries(entries) as Partial<T>;
}
