/** The length of the shortest PIN, for users and terminals. */
export const MIN_PIN_DIGITS = 4;

/** Returns only the digits of a typed PIN. */
export function digitsOf(text: string): string {
  return text.replace(/[^0-9]/g, "");
}
