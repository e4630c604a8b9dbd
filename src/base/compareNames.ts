let collator: Intl.Collator | undefined;

/**
 * The order in which people read names: A2 before A10, and é beside e. All lists share one collator, since Android takes
 * much longer to make one than to compare two names.
 */
export function compareNames(a: string, b: string): number {
  collator ??= new Intl.Collator("en", { numeric: true });
  return collator.compare(a, b);
}
