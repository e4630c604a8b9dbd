/**
 * Returns a copy without the fields that are missing, null, an empty text, 0 or false. Empty lists
 * stay.
 */
export function withoutEmptyFields<T extends object>(fields: T): Partial<T> {
  const entries = Object.entries(fields).filter(([, value]) => Boolean(value));
  return Object.fromEntries(entries) as Partial<T>;
}
