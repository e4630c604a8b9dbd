/** How people are addressed, before the name by which they are called. Nobody is a man and a woman. */
const MAN = /^(?:bapak|bpk?|pak?|mas|bang|kang|koh?|om|tuan|tn|mr)$/;
const WOMAN = /^(?:ibu|bu|bunda|mba?k?|teh|cik?|cici|tante|nyonya|ny|mrs|ms)$/;
const TITLE = /^(?:kak|haji|hj?|dr[as]?|ir|prof)$/;
/** Hardly anybody writes it in full, and everybody in another way. */
const MUHAMMAD = /^m[ou]c?h(?:am+[ae]d)?$/;

/** Whether one name is the other, maybe shortened or with a title: "Sari", "S. Dewi" and "Bu Sari" are "Sari Dewi". */
export function isSameName(one: string, other: string): boolean {
  const [a, b] = [readName(one), readName(other)];
  const areTwo = (a.isMan && b.isWoman) || (a.isWoman && b.isMan);
  if (areTwo) return false;
  // "Nur'aini" is Nur Aini.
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
    /** Without the titles before it. */
    called: all.slice(titles.length),
    isMan: titles.some((title) => MAN.test(title)),
    isWoman: titles.some((title) => WOMAN.test(title)),
  };
}

function isShortFor({ all, called }: Name, name: Name): boolean {
  // Many begin with an S, or are called Muhammad.
  if (!called.some((word) => word.length > 1 && word !== "muhammad")) return false;
  const isIn = (word: string) =>
    name.all.some((each) => each === word || (word.length === 1 && each.startsWith(word)));
  // "Pak Gunawan" is no Sari Gunawan, but maybe her husband.
  return all.every(isIn) || (called[0] === name.called[0] && called.every(isIn));
}
