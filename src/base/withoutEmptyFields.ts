/** Removes the fields that are empty, 0, false or missing. */
export function withoutEmptyFields<T extends object>(fields: T): Partial<T> {
  const entries = Object.entries(fields).filter(([, value]) => Boolean(value));
  return Object.fromEntries(entries) as Partial<T>;
}
