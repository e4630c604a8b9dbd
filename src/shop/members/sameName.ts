/** The titles that are used before a name: for men, for women, and for both. */
const MALE_TITLE = /^(?:bapak|bpk?|pak?|mas|bang|kang|koh?|om|tuan|tn|mr)$/;
const FEMALE_TITLE = /^(?:ibu|bu|bunda|mba?k?|teh|cik?|cici|tante|nyonya|ny|mrs|ms)$/;
const OTHER_TITLE = /^(?:kak|haji|hj?|dr[as]?|ir|prof)$/;
/** The ways to write or shorten Muhammad. */
const MUHAMMAD = /^m[ou]c?h(?:am+[ae]d)?$/;

/**
 * Whether two names can belong to the same person, although one is shortened or has a title:
 * "Sari", "S. Dewi" and "Bu Sari" all fit "Sari Dewi".
 */
export function canBeSameName(one: string, other: string): boolean {
  const [a, b] = [parseName(one), parseName(other)];
  const areManAndWoman = (a.isMan && b.isWoman) || (a.isWoman && b.isMan);
  if (areManAndWoman) return false;
  // "Nur'aini" is also written "Nur Aini".
  const isSameSpelling = a.called.length > 0 && a.called.join("") === b.called.join("");
  return isSameSpelling || isShortFor(a, b) || isShortFor(b, a);
}

type ParsedName = ReturnType<typeof parseName>;

function parseName(text: string) {
  const plain = text.toLowerCase().replace(/['’`]/g, "");
  const all = (plain.match(/[\p{L}\p{N}]+/gu) ?? []).map((word) =>
    word.replace(MUHAMMAD, "muhammad"),
  );
  const isTitle = (word: string) =>
    [MALE_TITLE, FEMALE_TITLE, OTHER_TITLE].some((kind) => kind.test(word));
  const begin = all.findIndex((word) => !isTitle(word));
  const titles = all.slice(0, Math.max(0, begin));
  return {
    all,
    /** The words of the name, without the titles before it. */
    called: all.slice(titles.length),
    isMan: titles.some((title) => MALE_TITLE.test(title)),
    isWoman: titles.some((title) => FEMALE_TITLE.test(title)),
  };
}

function isShortFor({ all, called }: ParsedName, name: ParsedName): boolean {
  // A single letter or "Muhammad" isn't enough: too many names have it.
  if (!called.some((word) => word.length > 1 && word !== "muhammad")) return false;
  const isIn = (word: string) =>
    name.all.some((each) => each === word || (word.length === 1 && each.startsWith(word)));
  // "Pak Gunawan" doesn't fit Sari Gunawan: he may be her husband.
  return all.every(isIn) || (called[0] === name.called[0] && called.every(isIn));
}
