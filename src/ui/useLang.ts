import { useEffect, useReducer, useSyncExternalStore } from "react";
import {
  applyBranchLanguagePolicy,
  getLang,
  isLangLocked,
  type Lang,
  restoreLang,
  setLang,
  subscribeLang,
} from "../lib/i18n/language";
import { type TextKey, tOf } from "../lib/i18n/lookup";

export type LangBinding = {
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
  const [, redraw] = useReducer((count: number) => count + 1, 0);

  useEffect(() => {
    let mounted = true;
    applyBranchLanguagePolicy();
    void restoreLang(() => mounted).then((changed) => {
      if (changed) redraw();
    });
    return () => {
      mounted = false;
    };
  }, []);

  return { lang: getLang(), setLang, t, isLocked: isLangLocked() };
}
