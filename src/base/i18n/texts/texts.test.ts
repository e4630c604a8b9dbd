/*
 * Flattens the tables exported by the index into one list of key and text pairs, which the tests
 * filter for offending entries, so that a failure shows the keys concerned.
 */
import { readdirSync } from "node:fs";
import { type TextEntry, textTables } from "./index";

const entries: [string, TextEntry][] = textTables.flatMap((table) =>
  Object.entries<TextEntry>(table),
);

test("each key is defined in one file only", () => {
  const files = readdirSync(__dirname).filter((file) => !/^(index|.*\.test)\.ts$/.test(file));
  const keys = files.flatMap((file) =>
    Object.values<object>(require(`./${file}`)).flatMap((table) => Object.keys(table)),
  );
  expect(keys.filter((key, i) => keys.indexOf(key) !== i)).toEqual([]);
  // The keys come from the files on disk, the entries from the index, so a text file that the
  // index leaves out makes the lengths differ.
  expect(entries).toHaveLength(keys.length);
});

test("both texts of an entry have the same placeholders", () => {
  // Sorted, since a translation may need its placeholders in another order; a repeated placeholder
  // must be repeated in both texts.
  const placeholders = (text: string) => (text.match(/\{\w+\}/g) ?? []).sort().join();
  const uneven = entries.filter(([, { id, en }]) => placeholders(id) !== placeholders(en));
  expect(uneven).toEqual([]);
});

test("every text fits on one line", () => {
  expect(entries.filter(([, { id, en }]) => /[\r\n]/.test(id + en))).toEqual([]);
});

test("a text is only empty if its language doesn't need that part of a sentence", () => {
  const emptyIn = (lang: keyof TextEntry) =>
    entries.filter(([, entry]) => entry[lang] === "").map(([key]) => key);
  expect(emptyIn("id")).toEqual(["disp_promo_post"]);
  expect(emptyIn("en").sort()).toEqual([
    "disp_promo_post",
    "g_qrhow_yours",
    "modeMarketplaceNoteA",
  ]);
});
