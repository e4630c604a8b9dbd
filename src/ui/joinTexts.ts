/** Joins texts with a separator. Empty texts are left out. */
export function joinTexts(
  parts: readonly (string | null | undefined | false)[],
  separator = " · ",
): string {
  return parts.filter(Boolean).join(separator);
}
