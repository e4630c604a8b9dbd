/** How people are addressed, before the name by which they are called. Nobody is a man and a woman. */
const MAN = /^(?:bapak|bpk|pak|mas|bang|om|tuan|tn|mr)$/;
const WOMAN = /^(?:ibu|bu|mbak|tante|nyonya|ny|mrs|ms)$/;
const TITLE = /^(?:kak|haji|hj?|dr)$/;
/** Hardly anybody writes it in full, and everybody in another way. */
const MUHAMMAD = /^m[ou]c?h(?:am+[ae]d)?$/;

/** Whether one name is the other, maybe shortened or with a title: "Sari", "S. Dewi" and "Bu Sari" are "Sari Dewi". */
export function isSameName(one: string, other: string): boolean {
  const [a, b] = [wordsOf(one), wordsOf(other)];
  const isOne = (kind: RegExp, another: RegExp) => a.some(isOf(kind)) && b.some(isOf(another));
  if (isOne(MAN, WOMAN) || isOne(WOMAN, MAN)) return false;
  return isShortFor(a, b) || isShortFor(b, a);
}

function isShortFor(short: readonly string[], name: readonly string[]): boolean {
  const [called, callsOther] = [withoutTitles(short), withoutTitles(name)];
  // Many begin with an S, or are called Muhammad.
  if (!called.some((word) => word.length > 1 && word !== "muhammad")) return false;
  const isIn = (word: string) =>
    name.some((each) => each === word || (word.length === 1 && each.startsWith(word)));
  // "Pak Gunawan" is no Sari Gunawan, but maybe her husband.
  return short.every(isIn) || (called[0] === callsOther[0] && called.every(isIn));
}

const isOf = (kind: RegExp) => (word: string) => kind.test(word);

function withoutTitles(words: readonly string[]): readonly string[] {
  const begin = words.findIndex((word) => ![MAN, WOMAN, TITLE].some((kind) => kind.test(word)));
  return begin < 0 ? [] : words.slice(begin);
}

const wordsOf = (name: string): string[] =>
  (name.toLowerCase().match(/[\p{L}\p{N}]+/gu) ?? []).map((word) =>
    word.replace(MUHAMMAD, "muhammad"),
  );
