/** Texts in one line. An empty one takes its separator with it. */
export function joinTexts(
  parts: readonly (string | null | undefined | false)[],
  separator = " · ",
): string {
  return parts.filter(Boolean).join(separator);
}
