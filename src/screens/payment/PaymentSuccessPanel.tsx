import { StyleSheet, View } from "react-native";
import { fmtClock, fmtDateWithWeekday } from "../../base/time/format";
import type { SuccessParams } from "../../shop/orders/params";
import { movesCash } from "../../shop/sales/isCash";
import { AppText } from "../../ui/AppText";
import { Check } from "../../ui/icons";
import { FittedMoney } from "../../ui/Money";
import { NoticeBand } from "../../ui/NoticeBand";
import { colors, rp, useIsLowWindow, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

type PaymentSuccessPanelProps = { success: SuccessParams; hasChanged: boolean };

/**
 * Says that the payment was successful, and how much change to give back. The text is large,
 * because the cashier reads it while the drawer is open. `hasChanged`: the member's data, such as
 * the points, have changed.
 */
export function PaymentSuccessPanel({ success, hasChanged }: PaymentSuccessPanelProps) {
  const { t, lang } = useLang();
  const wide = useIsWide();
  const isLow = useIsLowWindow();
  const isTall = wide && !isLow;
  const { orderNo, change = 0 } = success;
  const now = new Date();
  const textStyle = isTall ? styles.centred : null;
  return (
    <View style={[styles.status, isTall && styles.wide]}>
      <View style={isTall ? styles.wideHead : styles.head}>
        <View style={[styles.sign, isTall && styles.wideSign]}>
          <Check size={isTall ? 40 : 26} color={colors.white} />
        </View>
        <View>
          <AppText weight="bold" size={isTall ? 26 : 18} style={textStyle}>
            {t("ok_title")}
          </AppText>
          <AppText size={isTall ? 15 : 13} color={colors.muted} style={textStyle}>
            {orderNo}
          </AppText>
          <AppText size={isTall ? 15 : 13} color={colors.muted} style={textStyle}>
            {`${fmtDateWithWeekday(now, lang)} · ${fmtClock(now, lang)}`}
          </AppText>
        </View>
      </View>
      {hasChanged ? <NoticeBand text={t("mem_changed_banner")} /> : null}
      {movesCash(success) ? (
        <View accessible accessibilityLabel={`${t("ok_change")} ${rp(change)}`}>
          <AppText weight="semibold" size={wide ? 24 : 20} style={styles.label}>
            {t("ok_change")}
          </AppText>
          <FittedMoney text={rp(change)} weight="bold" size={wide ? 104 : 64} color={colors.navy} />
        </View>
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  status: { gap: 12, padding: 16 },
  wide: { gap: 32 },
  head: { flexDirection: "row", alignItems: "center", justifyContent: "center", gap: 12 },
  wideHead: { alignItems: "center", gap: 20 },
  sign: {
    alignItems: "center",
    justifyContent: "center",
    width: 44,
    height: 44,
    borderRadius: 22,
    backgroundColor: colors.greenDark,
  },
  wideSign: { width: 72, height: 72, borderRadius: 36 },
  centred: { lineHeight: 32, textAlign: "center" },
  label: { textAlign: "center" },
});
