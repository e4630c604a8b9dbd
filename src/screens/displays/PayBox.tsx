import { StyleSheet, View, type ViewStyle } from "react-native";
import type { ShownOrder } from "../../shop/displays/customerView";
import { payLinkOf } from "../../shop/displays/payLink";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { Check } from "../../ui/icons";
import { MoneyText } from "../../ui/Money";
import { QrCode } from "../../ui/QrCode";
import { colors, radius, rp } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { useWallLayout } from "./useWallLayout";

export type PayBoxProps = {
  order: ShownOrder;
  /**
   * False if a customer display has no paired till, or if the backend can't be reached. Then no
   * payment code is shown.
   */
  canPay: boolean;
  /**
   * Simulates a payment, for staff who try out the display. Leave it out on displays for guests.
   */
  onPaid?: () => void;
};

/**
 * Shows a QR code with the link for the payment, and the amount due. After the payment it thanks
 * the guest.
 */
export function PayBox({ order, canPay, onPaid }: PayBoxProps) {
  const { t } = useLang();
  const { isUpright, size } = useWallLayout();
  const boxStyle = useBoxStyle();
  if (order.isPaid) return <Thanks />;
  const codeStyle = [styles.code, { padding: size(16, 6) }];
  return (
    <View style={boxStyle}>
      <AppText weight="semibold" size={size(36, 18)}>
        {t("disp_qris_title")}
      </AppText>
      {canPay ? (
        <View style={[codeStyle, styles.shrinking, { height: size(isUpright ? 240 : 334, 146) }]}>
          <QrCode text={payLinkOf(order)} size="100%" label={t("disp_qris_title")} />
        </View>
      ) : (
        <View style={codeStyle}>
          <AppText size={size(20, 14)}>{t("disp_qr_offline")}</AppText>
        </View>
      )}
      <MoneyText weight="semibold" size={size(28, 16)} text={t("disp_qris_pre") + rp(order.due)} />
      {onPaid ? (
        <AppButton
          size="md"
          variant="secondary"
          title={t("disp_sim_pay")}
          disabled={!canPay}
          onPress={onPaid}
        />
      ) : null}
    </View>
  );
}

function Thanks() {
  const { t } = useLang();
  const { isUpright, size } = useWallLayout();
  const markSize = size(isUpright ? 96 : 144, 48);
  const textStyle = { textAlign: isUpright ? "left" : "center" } as const;
  return (
    <View
      accessibilityRole="alert"
      style={[useBoxStyle(), styles.paid, isUpright && styles.paidRow]}
    >
      <View style={[styles.mark, { width: markSize, height: markSize }]}>
        <Check size={markSize * 0.61} color={colors.greenDark} />
      </View>
      <View style={[isUpright && styles.thanks, { gap: size(16, 2) }]}>
        <AppText weight="bold" size={size(44, 18)} color={colors.white} style={textStyle}>
          {t("disp_pay_ok")}
        </AppText>
        <AppText weight="medium" size={size(28, 14)} color={colors.white} style={textStyle}>
          {t("disp_thanks")}
        </AppText>
      </View>
    </View>
  );
}

/** The style of the box, which is beside the order, or below it if the screen is upright. */
function useBoxStyle(): ViewStyle {
  const { isUpright, size } = useWallLayout();
  const space = { gap: size(24, 10), paddingHorizontal: size(32, 16) };
  return isUpright
    ? { ...styles.box, ...space }
    : { ...styles.box, ...styles.column, ...space, width: size(400, 240) };
}

const styles = StyleSheet.create({
  box: {
    paddingVertical: 16,
    borderTopWidth: 1,
    borderColor: colors.line,
    backgroundColor: colors.bg,
  },
  column: { justifyContent: "center", borderTopWidth: 0, borderLeftWidth: 1 },
  code: {
    alignItems: "center",
    borderWidth: 1,
    borderColor: colors.line,
    borderRadius: radius.lg,
    backgroundColor: colors.card,
  },
  shrinking: { flexShrink: 1 },
  paid: { alignItems: "center", borderColor: colors.greenDark, backgroundColor: colors.greenDark },
  paidRow: { flexDirection: "row", gap: 14 },
  mark: {
    alignItems: "center",
    justifyContent: "center",
    borderRadius: radius.pill,
    backgroundColor: colors.white,
  },
  thanks: { flex: 1 },
});
