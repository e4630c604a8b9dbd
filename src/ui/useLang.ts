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

// A branch with a locked language sets the lock again whenever a screen opens. Screens that already
// show that language aren't rendered again, because this text stays the same.
const describeLangState = () => `${getLang()} ${isLangLocked()}`;

/**
 * Returns `t`, which translates a text key, and the language. The component is rendered again when
 * the language changes.
 */
export function useLang(): LangBinding {
  useSyncExternalStore(subscribeLang, describeLangState);
  const [, setShown] = useState(describeLangState);

  useEffect(() => {
    let mounted = true;
    applyBranchLanguagePolicy();
    const before = describeLangState();
    // Each component that uses this hook reads the stored language. The first read changes the
    // language for all, so the others compare with what they showed before.
    void restoreLang(() => mounted).then(() => {
      if (mounted && describeLangState() !== before) setShown(describeLangState());
    });
    return () => {
      mounted = false;
    };
  }, []);

  return { lang: getLang(), setLang, t, isLocked: isLangLocked() };
}
