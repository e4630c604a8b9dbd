import { AppText } from "../../ui/AppText";
import { useLang } from "../../ui/useLang";
import { isStopped, type PayTabView } from "./payTab";
import type { Pay } from "./usePay";

/**
 * Replaces the tabs if nothing is due, for example because of a voucher. Its only button closes the
 * bill.
 */
export function useCoveredTab(pay: Pay): PayTabView {
  const { t } = useLang();
  const method = pay.amounts.voucherCode ? "voucher" : "";
  return {
    title: t("pay_covered"),
    panel: <AppText style={{ lineHeight: 22 }}>{t("pay_covered_sub")}</AppText>,
    pay: {
      title: `${t("pay_covered_close")} ›`,
      disabled: isStopped(pay),
      press: () => pay.close({ method }),
    },
  };
}
