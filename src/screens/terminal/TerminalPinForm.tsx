import { StyleSheet, View } from "react-native";
import { MIN_PIN_DIGITS } from "../../staff/pins/digits";
import type { BindingError } from "../../staff/terminal/bindToTerminal";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { PinInput } from "../../ui/PinInput";
import { useLang } from "../../ui/useLang";
import { setupPanelStyle } from "./setupPanelStyle";

const MAX_PIN_DIGITS = 12;

type TerminalPinFormProps = {
  pin: string;
  onChange: (pin: string) => void;
  error?: BindingError;
  busy: boolean;
  onSubmit: () => void;
};

export function TerminalPinForm({ pin, onChange, error, busy, onSubmit }: TerminalPinFormProps) {
  const { t } = useLang();
  const canSubmit = !busy && pin.length >= MIN_PIN_DIGITS;
  return (
    <View style={setupPanelStyle}>
      <AppText size={15} style={styles.hint}>
        {t("terminal_pin_hint")}
      </AppText>
      <PinInput
        large
        autoFocus
        accessibilityLabel={t("terminal_pin_title")}
        value={pin}
        onChangeText={(typed) => !busy && onChange(typed)}
        maxLength={MAX_PIN_DIGITS}
        returnKeyType="go"
        onSubmitEditing={() => canSubmit && onSubmit()}
        error={error && t(error)}
      />
      <AppButton
        title={t(busy ? "login_verifying" : "terminal_pin_title")}
        disabled={!canSubmit}
        onPress={onSubmit}
        style={styles.button}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  hint: { marginBottom: 16, lineHeight: 22 },
  button: { marginTop: 16 },
});
