import { unitStore } from "../../platform/keyValue.unit";
import { setCachedCurrency } from "../money/currency";
import { fillPlaceholders } from "./fillPlaceholders";
import {
  applyBranchLanguagePolicy,
  getLang,
  isLangLocked,
  lockLangEn,
  restoreLang,
  setLang,
  subscribeLang,
  unlockLang,
} from "./language";
import { type TextKey, tCur, tOf } from "./lookup";

const waitForStore = () => new Promise((resolve) => setTimeout(resolve));

afterEach(async () => {
  setCachedCurrency("IDR");
  unlockLang();
  await waitForStore();
  unitStore.values.clear();
});

test("a branch can lock the language to English, and listeners are called at each step", async () => {
  setLang("id");
  const listener = jest.fn();
  const unsubscribe = subscribeLang(listener);
  const steps: [() => void, number, string][] = [
    [lockLangEn, 1, "en"],
    [lockLangEn, 2, "en"],
    [() => setLang("id"), 2, "en"],
    [unlockLang, 3, "en"],
    [unlockLang, 3, "en"],
    [() => setLang("id"), 4, "id"],
  ];
  for (const [step, calls, lang] of steps) {
    step();
    expect(listener).toHaveBeenCalledTimes(calls);
    expect(getLang()).toBe(lang);
    await waitForStore();
    expect(unitStore.values.get("tamboru.lang")).toBe(lang);
  }
  unsubscribe();
});

test("the stored language is restored, unless the language was changed or locked meanwhile", async () => {
  setLang("en");
  await waitForStore();
  unitStore.values.set("tamboru.lang", "id");
  expect(await restoreLang(() => true)).toBe(true);
  expect(getLang()).toBe("id");

  unitStore.values.set("tamboru.lang", "id");
  const overtaken = restoreLang(() => true);
  setLang("en");
  expect(await overtaken).toBe(false);
  expect(getLang()).toBe("en");

  setCachedCurrency("AUD");
  applyBranchLanguagePolicy();
  unitStore.values.set("tamboru.lang", "id");
  expect(await restoreLang(() => true)).toBe(false);
  expect([getLang(), isLangLocked()]).toEqual(["en", true]);
});

test("finds texts by key, language and currency", () => {
  expect([tOf("c_back", "id"), tOf("c_back", "en")]).toEqual(["Kembali", "Back"]);
  expect(tCur("price", "en")).toBe("Price (IDR)");
  setCachedCurrency("AUD");
  expect([tCur("price", "en"), tCur("c_back", "en")]).toEqual(["Price (A$)", "Back"]);
});

test("a missing key returns an empty text and warns once", () => {
  const warn = jest.spyOn(console, "warn").mockImplementation();
  expect([tOf("no_such" as TextKey), tOf("no_such" as TextKey), tOf("disp_promo_post")]).toEqual([
    "",
    "",
    "",
  ]);
  expect(warn.mock.calls).toEqual([['[i18n] missing key "no_such"']]);
  warn.mockRestore();
});

test("values are filled in unchanged, even with special characters", () => {
  expect(fillPlaceholders("{a} and {b}", { a: "$&", b: 2 })).toBe("$& and 2");
  expect(fillPlaceholders("near {n}, step {n}", { n: 1 })).toBe("near 1, step {n}");
});
