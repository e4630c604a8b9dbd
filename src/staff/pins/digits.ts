/** No PIN is shorter, whoever it belongs to. */
export const MIN_PIN_DIGITS = 4;

/** A PIN as it counts: what was typed between its digits doesn't matter. */
export function digitsOf(text: string): string {
  return text.replace(/[^0-9]/g, "");
}
