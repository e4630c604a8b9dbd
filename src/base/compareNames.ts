let collator: Intl.Collator | undefined;

/**
 * Compares two names for sorting: A2 comes before A10, and é next to e. All calls share one
 * collator, because Android needs much longer to create one than to compare two names.
 */
export function compareNames(a: string, b: string): number {
  collator ??= new Intl.Collator("en", { numeric: true });
  return collator.compare(a, b);
}
