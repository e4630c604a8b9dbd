import { StyleSheet, View } from "react-native";
import type { ShownOrder } from "../../shop/displays/customerView";
import { payLinkOf } from "../../shop/displays/payLink";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { Check } from "../../ui/icons";
import { MoneyText } from "../../ui/Money";
import { QrCode } from "../../ui/QrCode";
import { colors, radius, rp, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

export type PayBoxProps = {
  order: ShownOrder;
  /** The till can be reached, so that a payment would arrive. */
  canPay: boolean;
  /** For staff who try the screen out. */
  onPaid?: () => void;
};

/** How the guest pays, and then the thanks for it. */
export function PayBox({ order, canPay, onPaid }: PayBoxProps) {
  const { t } = useLang();
  const wide = useIsWide();
  if (order.isPaid) return <Thanks />;
  return (
    <View style={[styles.box, wide && styles.boxWide]}>
      <AppText weight="semibold" size={wide ? 36 : 18}>
        {t("disp_qris_title")}
      </AppText>
      <View style={[styles.code, wide && styles.codeWide]}>
        {canPay ? (
          <QrCode text={payLinkOf(order)} size={wide ? 300 : 132} label={t("disp_qris_title")} />
        ) : (
          <AppText size={wide ? 20 : 14}>{t("disp_qr_offline")}</AppText>
        )}
      </View>
      <MoneyText
        weight="semibold"
        size={wide ? 28 : 16}
        text={t("disp_qris_pre") + rp(order.due)}
      />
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
  const wide = useIsWide();
  return (
    <View
      accessibilityRole="alert"
      style={[styles.box, wide && styles.boxWide, styles.paid, !wide && styles.paidRow]}
    >
      <View style={[styles.mark, wide && styles.markWide]}>
        <Check size={wide ? 88 : 28} color={colors.greenDark} />
      </View>
      <View style={wide ? styles.thanksWide : styles.thanks}>
        <AppText
          weight="bold"
          size={wide ? 44 : 18}
          color={colors.white}
          style={wide && styles.centred}
        >
          {t("disp_pay_ok")}
        </AppText>
        <AppText
          weight="medium"
          size={wide ? 28 : 14}
          color={colors.white}
          style={wide && styles.centred}
        >
          {t("disp_thanks")}
        </AppText>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  box: {
    gap: 10,
    padding: 16,
    borderTopWidth: 1,
    borderColor: colors.line,
    backgroundColor: colors.bg,
  },
  boxWide: {
    width: 400,
    gap: 24,
    justifyContent: "center",
    paddingHorizontal: 32,
    borderTopWidth: 0,
    borderLeftWidth: 1,
  },
  code: {
    alignItems: "center",
    padding: 6,
    borderWidth: 1,
    borderColor: colors.line,
    borderRadius: radius.lg,
    backgroundColor: colors.card,
  },
  codeWide: { padding: 16, borderRadius: radius.xl },
  paid: { alignItems: "center", borderColor: colors.greenDark, backgroundColor: colors.greenDark },
  paidRow: { flexDirection: "row", gap: 14 },
  mark: {
    width: 48,
    height: 48,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: radius.pill,
    backgroundColor: colors.white,
  },
  markWide: { width: 144, height: 144 },
  thanks: { flex: 1, gap: 2 },
  thanksWide: { gap: 16 },
  centred: { textAlign: "center" },
});
