/** A PIN as it counts: what was typed between its digits doesn't matter. */
export function digitsOf(text: string): string {
  return text.replace(/[^0-9]/g, "");
}
