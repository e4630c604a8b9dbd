/**
 * The tabs of the pay screen, and the payment methods on them. The wallets are in
 * `sales/wallets.ts`, the cards in `sales/methodLabel.ts`.
 */

import type { TextKey } from "../../base/i18n/lookup";
import { getCachedCurrency } from "../../base/money/currency";
import type { PaymentTab } from "../posConfig/posBehavior";
import { WALLET_WORDS } from "../sales/wallets";

export const PAY_TABS = [
  { id: "tunai", shortKey: "pay_tab_cash", titleKey: "pay_side_cash", subKey: "pay_side_cash_sub" },
  {
    id: "nontunai",
    shortKey: "pay_tab_card",
    titleKey: "pay_side_card",
    subKey: "pay_side_card_sub",
  },
  {
    id: "online",
    shortKey: "pay_tab_online",
    titleKey: "pay_side_online",
    subKey: "pay_side_online_sub",
  },
  {
    id: "member",
    shortKey: "pay_tab_deposit",
    titleKey: "pay_side_dep",
    subKey: "pay_side_dep_sub",
  },
  {
    id: "lainnya",
    shortKey: "pay_tab_tender",
    titleKey: "pay_side_tender",
    subKey: "pay_side_tender_sub",
  },
] as const satisfies readonly {
  id: PaymentTab;
  shortKey: TextKey;
  titleKey: TextKey;
  subKey: TextKey;
}[];

export type PayTab = (typeof PAY_TABS)[number];

export const OTHER_TENDERS = ["Pluxee", "Ultra", "Lainnya"] as const;

const TABS_BY_METHOD: readonly [RegExp, PaymentTab][] = [
  [WALLET_WORDS, "online"],
  [/edc|debit|kredit|kartu|card|non/, "nontunai"],
  [/deposit|member/, "member"],
  [/pluxee|ultra|tender|lainnya/, "lainnya"],
];

/**
 * Whether the branch sells outside Indonesia, judged by its currency. The cards and wallets of the
 * pay screen only exist in Indonesia.
 */
const isOutsideIndonesia = () => getCachedCurrency().code === "AUD";
const INDONESIAN_TABS: readonly PaymentTab[] = ["nontunai", "online"];

/**
 * The tabs that the pay screen shows: all except the disabled ones. If all are disabled, all are
 * shown, because the guest must be able to pay. Outside Indonesia, the tabs for cards and wallets
 * are never shown.
 */
export function shownTabs(disabledTabs: readonly PaymentTab[]): readonly PayTab[] {
  const tabs = PAY_TABS.filter(({ id }) => !(isOutsideIndonesia() && INDONESIAN_TABS.includes(id)));
  const shown = tabs.filter(({ id }) => !disabledTabs.includes(id));
  return shown.length > 0 ? shown : tabs;
}

/**
 * The tab of the pay screen that fits a payment method, given in small letters. The cash tab if the
 * method is unknown.
 */
export function tabForMethod(method: string): PaymentTab {
  const tab = TABS_BY_METHOD.find(([words]) => words.test(method))?.[1] ?? "tunai";
  return isOutsideIndonesia() && INDONESIAN_TABS.includes(tab) ? "tunai" : tab;
}

/** Suggests amounts of cash that a guest may hand over, apart from the exact sum. */
export function cashSuggestions(remaining: number): readonly number[] {
  const [ten, fifty] = isOutsideIndonesia() ? [10, 50] : [10_000, 50_000];
  const roundUpTo = (step: number) => Math.ceil(remaining / step) * step;
  const first = roundUpTo(ten) === remaining ? remaining + ten : roundUpTo(ten);
  const second = first + ten;
  const third = roundUpTo(fifty) > second ? roundUpTo(fifty) : second + 2 * ten;
  return [first, second, third, third + fifty];
}

const EXTRA_METHODS_BY_WORD: readonly [word: string, method: string][] = [
  ["transfer", "transfer"],
  ["deposit", "deposit"],
  ["kompli", "compliment"],
  ["non", "nonsales"],
];

/**
 * The payment method for a button in the pay screen's section of other methods, such as a bank
 * transfer. `label`: the button's text. Returns an unknown label as it is.
 */
export function methodForExtraLabel(label: string): string {
  const text = label.trim().toLowerCase();
  return EXTRA_METHODS_BY_WORD.find(([word]) => text.includes(word))?.[1] ?? label;
}
