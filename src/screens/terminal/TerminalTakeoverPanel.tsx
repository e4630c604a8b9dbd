/*
 * Puts a question with two ways out and keeps no state of its own: message, error and busy flag
 * come in as props, and the two presses go out through callbacks. While it is busy, both the
 * button and the back link are disabled, so the user can't leave halfway through a takeover.
 */
import { StyleSheet, View } from "react-native";
import type { BindingError } from "../../staff/terminal/bindToTerminal";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { ErrorRow } from "../../ui/ErrorRow";
import { TextLink } from "../../ui/TextLink";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { setupPanelStyle } from "./setupPanelStyle";

type TerminalTakeoverPanelProps = {
  /**
   * May be empty. The panel then shows the translated `takeover_msg` instead.
   */
  message: string;
  /**
   * A text key and not a finished sentence, since it goes through `t` when drawn. Without it there
   * is no error row.
   */
  error?: BindingError;
  busy: boolean;
  onConfirm: () => void;
  onBack: () => void;
};

/**
 * Asks the user whether this device should take the terminal from another device. The user of the
 * other device is then signed out.
 */
export function TerminalTakeoverPanel({
  message,
  error,
  busy,
  onConfirm,
  onBack,
}: TerminalTakeoverPanelProps) {
  const { t } = useLang();
  return (
    <View style={setupPanelStyle}>
      <AppText accessibilityRole="header" weight="bold" size={20}>
        {t("takeover_title")}
      </AppText>
      <AppText size={15} color={colors.muted} style={styles.message}>
        {message || t("takeover_msg")}
      </AppText>
      {error ? <ErrorRow text={t(error)} style={styles.error} /> : null}
      <AppButton
        title={t(busy ? "login_verifying" : "login_claim")}
        disabled={busy}
        onPress={onConfirm}
        style={styles.button}
      />
      <TextLink title={t("c_back")} disabled={busy} onPress={onBack} style={styles.back} />
    </View>
  );
}

const styles = StyleSheet.create({
  message: { marginTop: 8, lineHeight: 22 },
  error: { marginTop: 16 },
  button: { marginTop: 16 },
  back: { alignSelf: "center", marginTop: 8, marginBottom: -8 },
});
