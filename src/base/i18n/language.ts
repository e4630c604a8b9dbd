import { createListeners } from "../listeners";
import { getCachedCurrency } from "../money/currency";
import { getItem, setItem } from "../store";

export type Lang = "id" | "en";

const LANG_KEY = "tamboru.lang";

let lang: Lang = "en";
let isLocked = false;
/**
 * Counts the language changes since the app started. So `restoreLang` notices a change that was
 * made while it read the stored language.
 */
let timesChanged = 0;
const listeners = createListeners();

export const subscribeLang = listeners.subscribe;

export function getLang(): Lang {
  return lang;
}

export function isLangLocked(): boolean {
  return isLocked;
}

/**
 * Sets the language that the user has chosen. Does nothing while the branch has locked the
 * language.
 */
export function setLang(next: Lang): void {
  if (isLocked || next === lang) return;
  changeLang(next);
  listeners.notify();
}

export function lockLangEn(): void {
  isLocked = true;
  if (lang !== "en") changeLang("en");
  listeners.notify();
}

/** Lets the user change the language again. The current language stays. */
export function unlockLang(): void {
  if (!isLocked) return;
  isLocked = false;
  listeners.notify();
}

/** Locks the language to English if the branch uses Australian dollars, else unlocks it. */
export function applyBranchLanguagePolicy(): void {
  if (getCachedCurrency().code === "AUD") lockLangEn();
  else unlockLang();
}

/**
 * Sets the language that is stored on this device, unless the language is locked or was changed
 * while it was read, or `isStillWanted` returns false. Returns whether the language has changed.
 * The listeners aren't called.
 */
export async function restoreLang(isStillWanted: () => boolean): Promise<boolean> {
  const before = timesChanged;
  const stored = await readStoredLang();
  if (!isStillWanted() || isLocked || timesChanged !== before) return false;
  if ((stored !== "id" && stored !== "en") || stored === lang) return false;
  lang = stored;
  return true;
}

let pendingRead: Promise<string | null> | undefined;

/**
 * Reads the stored language. When a screen opens, all its parts ask for the language, so they share
 * one read.
 */
function readStoredLang(): Promise<string | null> {
  pendingRead ??= getItem(LANG_KEY).finally(() => {
    pendingRead = undefined;
  });
  return pendingRead;
}

function changeLang(next: Lang): void {
  timesChanged += 1;
  lang = next;
  void setItem(LANG_KEY, next);
}
