import { createListeners } from "../listeners";
import { getCachedCurrency } from "../money/currency";
import { getItem, setItem } from "../store";

export type Lang = "id" | "en";

const LANG_KEY = "tamboru.lang";

let lang: Lang = "en";
let locked = false;
/** How often the language changed in this run, for a read of the stored choice that is overtaken. */
let timesChanged = 0;
const listeners = createListeners();

export const subscribeLang = listeners.subscribe;

export function getLang(): Lang {
  return lang;
}

export function isLangLocked(): boolean {
  return locked;
}

/** The user's choice. It counts for nothing while the branch has locked the language. */
export function setLang(next: Lang): void {
  if (locked || next === lang) return;
  change(next);
  listeners.notify();
}

export function lockLangEn(): void {
  locked = true;
  if (lang !== "en") change("en");
  listeners.notify();
}

/** The language stays as it is; from now on the user may change it. */
export function unlockLang(): void {
  if (!locked) return;
  locked = false;
  listeners.notify();
}

/** A branch that counts in Australian dollars speaks English. */
export function applyBranchLanguagePolicy(): void {
  if (getCachedCurrency().code === "AUD") lockLangEn();
  else unlockLang();
}

/**
 * Puts the stored choice in force, unless the language changed or was locked while it was being read.
 * Gives whether the language changed; the listeners are not told.
 */
export async function restoreLang(isStillWanted: () => boolean): Promise<boolean> {
  const before = timesChanged;
  const stored = await readStored();
  if (!isStillWanted() || locked || timesChanged !== before) return false;
  if ((stored !== "id" && stored !== "en") || stored === lang) return false;
  lang = stored;
  return true;
}

let reading: Promise<string | null> | undefined;

/** All parts of a screen ask when it opens; they share one read. */
function readStored(): Promise<string | null> {
  reading ??= getItem(LANG_KEY).finally(() => {
    reading = undefined;
  });
  return reading;
}

function change(next: Lang): void {
  timesChanged += 1;
  lang = next;
  void setItem(LANG_KEY, next);
}
