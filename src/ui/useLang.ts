import { useEffect, useState, useSyncExternalStore } from "react";
import {
  applyBranchLanguagePolicy,
  getLang,
  isLangLocked,
  type Lang,
  restoreLang,
  setLang,
  subscribeLang,
} from "../base/i18n/language";
import { type TextKey, tOf } from "../base/i18n/lookup";

type LangBinding = {
  lang: Lang;
  setLang: (lang: Lang) => void;
  t: (key: TextKey) => string;
  isLocked: boolean;
};

const t = (key: TextKey) => tOf(key);

// A branch with a locked language announces the lock with every screen that opens. Screens that show
// it already are not drawn again.
const shownState = () => `${getLang()} ${isLangLocked()}`;

/** The texts of a screen, which is drawn again when the language changes. */
export function useLang(): LangBinding {
  useSyncExternalStore(subscribeLang, shownState);
  const [, setShown] = useState(shownState);

  useEffect(() => {
    let mounted = true;
    applyBranchLanguagePolicy();
    const before = shownState();
    // Every part of a screen reads the choice, and the first read changes the language for them all.
    void restoreLang(() => mounted).then(() => {
      if (mounted && shownState() !== before) setShown(shownState());
    });
    return () => {
      mounted = false;
    };
  }, []);

  return { lang: getLang(), setLang, t, isLocked: isLangLocked() };
}
