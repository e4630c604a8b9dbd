import { useEffect, useReducer } from "react";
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

/** The texts of a screen, which is drawn again when the language changes. */
export function useLang(): LangBinding {
  const [, redraw] = useReducer((count: number) => count + 1, 0);

  useEffect(() => {
    let mounted = true;
    const unsubscribe = subscribeLang(redraw);
    applyBranchLanguagePolicy();
    void restoreLang(() => mounted).then((changed) => {
      if (changed) redraw();
    });
    return () => {
      mounted = false;
      unsubscribe();
    };
  }, []);

  return { lang: getLang(), setLang, t, isLocked: isLangLocked() };
}
