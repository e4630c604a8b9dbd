import { AppText } from "../../ui/AppText";
import { useLang } from "../../ui/useLang";
import { isPaymentDisabled, type PayTabView } from "./payTab";
import type { OngoingPayment } from "./useOngoingPayment";

/**
 * Replaces the tabs if nothing is due, for example because of a voucher. Its only button closes the
 * bill.
 */
export function useNothingDueTab(pay: OngoingPayment): PayTabView {
  const { t } = useLang();
  const method = pay.amounts.voucherCode ? "voucher" : "";
  return {
    title: t("pay_covered"),
    panel: <AppText style={{ lineHeight: 22 }}>{t("pay_covered_sub")}</AppText>,
    pay: {
      title: `${t("pay_covered_close")} ›`,
      disabled: isPaymentDisabled(pay),
      press: () => pay.close({ method }),
    },
  };
}
