import type { TextKey } from "../../base/i18n/lookup";
import { WALLETS } from "./wallets";

/** The cards on the pay screen. */
export const CARDS = [
  { id: "debit-bca", name: "Debit BCA" },
  { id: "kredit-bca", name: "Kredit BCA" },
  { id: "debit-ocbc", name: "Debit OCBC" },
] as const;

const TEXT_KEYS: ReadonlyMap<string, TextKey> = new Map<string, TextKey>([
  ["cash", "suc_m_cash"],
  ["tunai", "suc_m_cash"],
  ["debit", "suc_m_debit"],
  ["kartudebit", "suc_m_debit"],
  ["kredit", "suc_m_kredit"],
  ["kartukredit", "suc_m_kredit"],
  ["transfer", "suc_m_transfer"],
  ["transferbank", "suc_m_transfer"],
  ...WALLETS.map(({ id }): [string, TextKey] => [id, `suc_m_${id}`]),
  ["deposit", "suc_m_deposit"],
  ["depositmember", "suc_m_deposit"],
  ["pluxee", "suc_m_pluxee"],
  ["ultra", "suc_m_ultra"],
  ["ultravoucher", "suc_m_ultra"],
  ["lainnya", "suc_m_lainnya"],
  ["voucher", "ok_voucher"],
  ["compliment", "suc_m_compliment"],
  ["kompliment", "suc_m_compliment"],
  ["complimentlabel", "suc_m_compliment"],
  ["nonpenjualan", "suc_m_nonsales"],
  ["nonsales", "suc_m_nonsales"],
]);

/**
 * The name of a payment method in the language of `t`. Names of cards, such as "Debit BCA", aren't
 * translated. Returns an unknown method as it is.
 */
export function methodLabel(method: string, t: (key: TextKey) => string): string {
  if (/^EDC /i.test(method)) return method;
  if (method === "Kartu") return t("suc_m_card");
  const card = CARDS.find(({ id }) => withoutGaps(id) === withoutGaps(method));
  if (card) return card.name;
  const key = TEXT_KEYS.get(method.toLowerCase().replace(/[^a-z]/g, ""));
  return key ? t(key) : method;
}

const withoutGaps = (method: string) => method.toLowerCase().replace(/[\s-]/g, "");
