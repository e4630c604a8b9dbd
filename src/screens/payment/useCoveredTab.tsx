import { AppText } from "../../ui/AppText";
import { useLang } from "../../ui/useLang";
import { isStopped, type PayTabView } from "./payTab";
import type { Pay } from "./usePay";

/** A voucher pays for all of it: in place of the ways to pay there is only the end of the bill. */
export function useCoveredTab(pay: Pay): PayTabView {
  const { t } = useLang();
  return {
    title: t("pay_covered"),
    panel: <AppText style={{ lineHeight: 22 }}>{t("pay_covered_sub")}</AppText>,
    pay: {
      title: `${t("pay_covered_close")} ›`,
      disabled: isStopped(pay),
      press: () => pay.close({ method: "voucher" }),
    },
  };
}
