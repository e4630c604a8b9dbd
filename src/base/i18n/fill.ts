type Values = Readonly<Record<string, string | number>>;

/** Puts each value in place of the first `{name}` in the text. */
export function fill(text: string, values: Values): string {
  return Object.entries(values).reduce(
    // A function as the replacement, since a value such as "$&" would otherwise be read as a pattern.
    (filled, [name, value]) => filled.replace(`{${name}}`, () => String(value)),
    text,
  );
}
