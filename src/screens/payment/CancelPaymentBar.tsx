import { StyleSheet, View } from "react-native";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { colors, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

type CancelPaymentBarProps = {
  /**
   * The question whether to cancel the payment. It also says what the cashier must know, for
   * example that money was already taken.
   */
  text: string;
  /** True if the cashier has chosen to leave, but the payment is still being checked. */
  isWaiting?: boolean;
  onStay: () => void;
  onLeave: () => void;
};

/** A bar below the header that asks the cashier whether to cancel the payment. */
export function CancelPaymentBar({
  text,
  isWaiting = false,
  onStay,
  onLeave,
}: CancelPaymentBarProps) {
  const { t } = useLang();
  const wide = useIsWide();
  return (
    <View accessibilityRole="alert" style={[styles.bar, wide && styles.wideBar]}>
      <AppText weight="semibold" size={15} style={[styles.text, wide && styles.wideText]}>
        {text}
      </AppText>
      <View style={styles.buttons}>
        <AppButton
          size="md"
          variant="danger"
          fullWidth={false}
          disabled={isWaiting}
          title={t(isWaiting ? "qris_checking" : "qris_exit_yes")}
          onPress={onLeave}
          style={wide ? styles.wideButton : styles.button}
        />
        <AppButton
          size="md"
          variant="navy"
          fullWidth={false}
          title={t("qris_stay")}
          onPress={onStay}
          style={wide ? styles.wideButton : styles.button}
        />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  bar: { gap: 10, padding: 12, backgroundColor: colors.paleAmber },
  wideBar: { flexDirection: "row", alignItems: "center", gap: 16, paddingLeft: 16 },
  text: { lineHeight: 20 },
  wideText: { flex: 1 },
  buttons: { flexDirection: "row", gap: 8 },
  button: { flex: 1 },
  wideButton: { width: 168 },
});
