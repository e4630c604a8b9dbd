/** What people put before the name by which somebody is called. */
const TITLE = /^(?:bapak|pak|ibu|bu|mas|mbak|kak|haji|hj?|dr)$/;
/** Hardly anybody writes it in full, and everybody in another way. */
const MUHAMMAD = /^m[ou]c?h(?:am+[ae]d)?$/;

/** Whether one name is the other, maybe shortened or with a title: "Sari", "S. Dewi" and "Bu Sari" are "Sari Dewi". */
export function isSameName(one: string, other: string): boolean {
  const [a, b] = [wordsOf(one), wordsOf(other)];
  return isShortFor(a, b) || isShortFor(b, a);
}

function isShortFor(short: readonly string[], name: readonly string[]): boolean {
  const [first = "", called] = short;
  // "Pak Gunawan" is no Sari Gunawan, but maybe her husband.
  const words = TITLE.test(first) && called === name[0] ? short.slice(1) : short;
  const isIn = (word: string) =>
    name.some((each) => each === word || (word.length === 1 && each.startsWith(word)));
  return words.length > 0 && words.every(isIn);
}

const wordsOf = (name: string): string[] =>
  (name.toLowerCase().match(/[\p{L}\p{N}]+/gu) ?? []).map((word) =>
    word.replace(MUHAMMAD, "muhammad"),
  );
