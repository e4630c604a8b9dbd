type Values = Readonly<Record<string, string | number>>;

/** Fills values into a text. Each value replaces the first `{name}` with its own name. */
export function fillPlaceholders(text: string, values: Values): string {
  return Object.entries(values).reduce(
    // The replacement is a function, because a text such as "$&" would have a special meaning.
    (filled, [name, value]) => filled.replace(`{${name}}`, () => String(value)),
    text,
  );
}
