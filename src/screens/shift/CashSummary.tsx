import { useEffect } from "react";
import { StyleSheet, View } from "react-native";
import { onDirectSendEnd } from "../../backend/outbox/directSends";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { calculateExpectedCash, type ShiftCash } from "../../shop/shifts/shiftCash";
import { listSalesWithQueuedVoids } from "../../shop/voids/queuedVoids";
import { onEntryTried } from "../../sync/push/pushOutcome";
import { AppText } from "../../ui/AppText";
import { LoadingPlaceholder } from "../../ui/LoadingPlaceholder";
import { NoticeBand } from "../../ui/NoticeBand";
import { TotalRow } from "../../ui/TotalRow";
import { colors, rp } from "../../ui/theme";
import { useFreshData } from "../../ui/useFreshData";
import { useLang } from "../../ui/useLang";
import { openRoute } from "../navigation";

/** Shows how the cash that should be in the drawer is calculated. */
export function CashSummary({ cash }: { cash: ShiftCash | null }) {
  const { t } = useLang();
  return (
    <>
      <AppText accessibilityRole="header" weight="bold" size={18}>
        {t("end_summary")}
      </AppText>
      {cash ? (
        <>
          <TotalRow label={t("end_opening")} amount={cash.openingCash} />
          <TotalRow label={t("end_cash_sales")} amount={cash.cashSales} />
          {cash.cashIn > 0 ? (
            <TotalRow label={t("end_cash_in")} amount={`+ ${rp(cash.cashIn)}`} />
          ) : null}
          {cash.deposits > 0 ? (
            <TotalRow label={t("mem_topup_deposit")} amount={`+ ${rp(cash.deposits)}`} />
          ) : null}
          <TotalRow isLess label={t("title_expense")} amount={`- ${rp(cash.expenses)}`} />
          <View style={styles.divider} />
          <TotalRow strong label={t("end_cash_due")} amount={calculateExpectedCash(cash)} />
        </>
      ) : (
        <>
          <LoadingPlaceholder width="100%" height={18} />
          <LoadingPlaceholder width="100%" height={18} />
          <LoadingPlaceholder width="100%" height={18} />
        </>
      )}
      <UnsentVoidsNotice />
      <AppText size={13} color={colors.muted} style={styles.formula}>
        {t("end_formula")}
      </AppText>
    </>
  );
}

/**
 * Names the sales with voids that the backend hasn't accepted yet. Until then, the backend may
 * expect more cash in the drawer than this device.
 */
function UnsentVoidsNotice() {
  const { t } = useLang();
  const { data: voids, readAgain } = useFreshData(listSalesWithQueuedVoids);
  // The dialog of a void, the history and the push can all send it. After each attempt, the list is
  // read again.
  useEffect(() => onDirectSendEnd(readAgain), [readAgain]);
  useEffect(() => onEntryTried(readAgain), [readAgain]);
  if (!voids || voids.length === 0) return null;
  const text = fillPlaceholders(t("end_untold_voids"), { s: voids.join(", ") });
  return <NoticeBand text={text} onPress={() => openRoute("History")} />;
}

const styles = StyleSheet.create({
  divider: { borderTopWidth: 1, borderStyle: "dashed", borderColor: colors.stroke },
  formula: { lineHeight: 18 },
});
