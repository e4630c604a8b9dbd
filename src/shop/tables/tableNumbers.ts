/** Finds out which table a text means. "A3" and "a-03" both mean table A-03. */

type Spelling = (tableNo: string) => string;

const inCapitals: Spelling = (tableNo) => tableNo.trim().toUpperCase();

/**
 * Leaves out zeros between letters and digits, and hyphens unless they are between digits: "b-01"
 * becomes B1, and "t-1a" becomes T1A, but "01" and "1-1" stay as they are.
 */
const plain: Spelling = (tableNo) => {
  const text = inCapitals(tableNo);
  const [, letters, number] = /^([A-Z]+)-?0*(\d+)$/.exec(text) ?? [];
  return letters ? `${letters}${number}` : text.replace(/(\d-(?=\d))|-/g, "$1");
};

/** As `plain`, but VIP1 and VIP2 become C1 and C2. A new table gets its number in this form. */
export const shortTableNo: Spelling = (tableNo) =>
  plain(inCapitals(tableNo).replace(/^VIP-?(?=[12]$)/, "C"));

/**
 * As `plain`, but without any hyphens and words in brackets: "1-1" becomes 11, and "VIP (AC)"
 * becomes VIP. Older bookings have table numbers in this form.
 */
export const bareTableNo: Spelling = (tableNo) =>
  plain(tableNo.trim().replace(/\s*\(.*\)$/s, "")).replaceAll("-", "");

/**
 * Each pair compares a table's number, written in the first spelling, with a text, written in the
 * second one. The first pair that finds a table decides which table the text means.
 */
const COMPARISONS: readonly (readonly [ofTable: Spelling, ofText: Spelling])[] = [
  [inCapitals, inCapitals],
  [plain, plain],
  [shortTableNo, shortTableNo],
  [bareTableNo, plain],
];

/**
 * For each of `COMPARISONS`, the merchant's table numbers in capitals by their spelling. null if
 * several tables have the same one.
 */
let tableNumbers: readonly ReadonlyMap<string, string | null>[] = [];

/** The results of `canonTableNo`, which is called for each order and booking at each table. */
const canonicalNumbers = new Map<string, string>();

let knownNumbers = "";

/** Sets the merchant's table numbers. `listTables` calls it. Until then, no table is known. */
export function setTableNumbers(numbers: readonly string[]): void {
  const distinct = [...new Set(numbers.map(inCapitals))];
  if (distinct.join("\n") === knownNumbers) return;
  knownNumbers = distinct.join("\n");
  canonicalNumbers.clear();
  tableNumbers = COMPARISONS.map(([spell]) => {
    const bySpelling = new Map<string, string | null>();
    for (const number of distinct)
      bySpelling.set(spell(number), bySpelling.has(spell(number)) ? null : number);
    // An empty text means no table.
    bySpelling.delete("");
    return bySpelling;
  });
}

/** The number of the table that the text means. null if it could be several, undefined if none. */
function findMeantTable(text: string): string | null | undefined {
  const found = COMPARISONS.map(([, spell], index) => tableNumbers[index]?.get(spell(text)));
  return found.find((number) => number !== undefined);
}

/**
 * The canonical form of a table number, which the map shows. Texts that mean the same table have
 * the same one: "a-03" and "A3" both become A3, and VIP1 becomes C1. A number isn't shortened if its
 * short form means another table: VIP1 if there is also a table C1.
 */
export function canonTableNo(tableNo: string | null | undefined): string {
  const text = tableNo ?? "";
  const known = canonicalNumbers.get(text);
  if (known !== undefined) return known;
  const table = findMeantTable(text);
  const number = table ?? text;
  const shortNumbers = [shortTableNo(number), plain(number)];
  const canonical =
    shortNumbers.find((each) => findMeantTable(each) === table) ?? inCapitals(number);
  canonicalNumbers.set(text, canonical);
  return canonical;
}

/** Whether both texts mean the same table. An empty text means no table. */
export const isSameTable = (a: string | null | undefined, b: string | null | undefined) =>
  canonTableNo(a) === canonTableNo(b);

/**
 * The form in which bookings have a table number: "a-02 (4 kursi)" becomes A2, but VIP1 stays VIP1.
 * A number isn't shortened if its short form means another table.
 */
export function toBookedTableNo(tableNo: string): string {
  const short = plain(tableNo.trim().replace(/\s*\(\d+ .*\)$/s, ""));
  const isKnown = tableNumbers[0]?.has(inCapitals(tableNo));
  return isKnown && !isSameTable(short, tableNo) ? tableNo.trim() : short;
}
