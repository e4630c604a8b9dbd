/** The titles that are used before a name: for men, for women, and for both. */
const MAN = /^(?:bapak|bpk?|pak?|mas|bang|kang|koh?|om|tuan|tn|mr)$/;
const WOMAN = /^(?:ibu|bu|bunda|mba?k?|teh|cik?|cici|tante|nyonya|ny|mrs|ms)$/;
const TITLE = /^(?:kak|haji|hj?|dr[as]?|ir|prof)$/;
/** The ways to write or shorten Muhammad. */
const MUHAMMAD = /^m[ou]c?h(?:am+[ae]d)?$/;

/**
 * Whether two names can belong to the same person, although one is shortened or has a title:
 * "Sari", "S. Dewi" and "Bu Sari" all fit "Sari Dewi".
 */
export function canBeSameName(one: string, other: string): boolean {
  const [a, b] = [readName(one), readName(other)];
  const areTwo = (a.isMan && b.isWoman) || (a.isWoman && b.isMan);
  if (areTwo) return false;
  // "Nur'aini" is also written "Nur Aini".
  const isOne = a.called.length > 0 && a.called.join("") === b.called.join("");
  return isOne || isShortFor(a, b) || isShortFor(b, a);
}

type Name = ReturnType<typeof readName>;

function readName(text: string) {
  const plain = text.toLowerCase().replace(/['’`]/g, "");
  const all = (plain.match(/[\p{L}\p{N}]+/gu) ?? []).map((word) =>
    word.replace(MUHAMMAD, "muhammad"),
  );
  const isTitle = (word: string) => [MAN, WOMAN, TITLE].some((kind) => kind.test(word));
  const begin = all.findIndex((word) => !isTitle(word));
  const titles = all.slice(0, Math.max(0, begin));
  return {
    all,
    /** The words of the name, without the titles before it. */
    called: all.slice(titles.length),
    isMan: titles.some((title) => MAN.test(title)),
    isWoman: titles.some((title) => WOMAN.test(title)),
  };
}

function isShortFor({ all, called }: Name, name: Name): boolean {
  // A single letter or "Muhammad" isn't enough: too many names have it.
  if (!called.some((word) => word.length > 1 && word !== "muhammad")) return false;
  const isIn = (word: string) =>
    name.all.some((each) => each === word || (word.length === 1 && each.startsWith(word)));
  // "Pak Gunawan" doesn't fit Sari Gunawan: he may be her husband.
  return all.every(isIn) || (called[0] === name.called[0] && called.every(isIn));
}
