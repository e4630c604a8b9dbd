type Values = Readonly<Record<string, string | number>>;

/**
 * Fills values into a text: `{ n: 1 }` replaces "{n}" by "1". If the text contains "{n}" twice,
 * only the first one is replaced.
 */
export function fillPlaceholders(text: string, values: Values): string {
  return Object.entries(values).reduce(
    // The replacement is a function, because a text such as "$&" would have a special meaning.
    (filled, [name, value]) => filled.replace(`{${name}}`, () => String(value)),
    text,
  );
}
