import { AppText } from "../../ui/AppText";
import { useLang } from "../../ui/useLang";
import { isStopped, type PayTabView } from "./payTab";
import type { Pay } from "./usePay";

/** The text table has no words for these. */
const ownTexts = {
  id: {
    title: "Lunas dengan voucher",
    text: "Voucher menutup seluruh bill. Tidak ada yang perlu dibayar.",
    close: "Tutup Bill",
  },
  en: {
    title: "Paid by voucher",
    text: "The voucher covers the whole bill. There is nothing to collect.",
    close: "Close Bill",
  },
};

/** A voucher pays for all of it: in place of the ways to pay there is only the end of the bill. */
export function useCoveredTab(pay: Pay): PayTabView {
  const { title, text, close } = ownTexts[useLang().lang];
  return {
    title,
    panel: <AppText style={{ lineHeight: 22 }}>{text}</AppText>,
    pay: {
      title: `${close} ›`,
      disabled: isStopped(pay),
      press: () => pay.close({ method: "voucher", cash: 0, change: 0 }),
    },
  };
}
