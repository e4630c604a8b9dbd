import { useEffect, useRef, useState } from "react";
import { StyleSheet, type TextInput, TouchableOpacity, View } from "react-native";
import { AppInput } from "../../ui/Input";
import { Eye, EyeOff } from "../../ui/icons";
import { TextLink } from "../../ui/TextLink";
import { colors, useIsLowWindow } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { openRoute } from "../navigation";
import { PasswordSubmit } from "./PasswordSubmit";
import { RememberMeCheckbox } from "./RememberMeCheckbox";
import { TerminalPinField } from "./TerminalPinField";
import { UsernameHeading } from "./UsernameHeading";
import type { usePasswordForm } from "./usePasswordForm";

type PasswordFieldsProps = {
  /**
   * True once the device has looked up who signed in last. The first empty field then gets the
   * focus.
   */
  isReady: boolean;
  /** Whether the screen shows the `PasswordSubmit` in its foot. If not, it is shown here. */
  hasFoot: boolean;
} & Pick<
  ReturnType<typeof usePasswordForm>,
  "form" | "change" | "canSubmit" | "submit" | "busy" | "problem" | "asksTerminalPin"
>;

export function PasswordFields(props: PasswordFieldsProps) {
  const { isReady, hasFoot, form, change, canSubmit, submit, problem, asksTerminalPin } = props;
  const { t } = useLang();
  const isLow = useIsLowWindow();
  const boxStyle = isLow ? styles.lowBox : null;
  const userField = useRef<TextInput>(null);
  const passwordField = useRef<TextInput>(null);
  const [isPasswordShown, setIsPasswordShown] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, to the first field that is empty
  useEffect(() => {
    if (isReady) (form.username === "" ? userField : passwordField).current?.focus();
  }, [isReady]);
  const options = (
    <View style={styles.options}>
      <RememberMeCheckbox />
      <TextLink title={t("g_login_forgot")} onPress={() => openRoute("ForgotPin")} />
    </View>
  );

  return (
    <View style={{ gap: isLow ? 10 : 16 }}>
      <UsernameHeading />
      <AppInput
        ref={userField}
        accessibilityLabel={t("g_login_label_user")}
        value={form.username}
        onChangeText={(username) => change({ username })}
        placeholder={t("g_login_ph_user")}
        autoCapitalize="none"
        autoCorrect={false}
        autoComplete="off"
        returnKeyType="next"
        onSubmitEditing={() => passwordField.current?.focus()}
        error={problem !== null}
        boxStyle={boxStyle}
      />
      <AppInput
        ref={passwordField}
        label={t("g_login_label_pass")}
        required
        value={form.password}
        onChangeText={(password) => change({ password })}
        placeholder={t("g_login_ph_pass")}
        secureTextEntry={!isPasswordShown}
        autoCapitalize="none"
        autoCorrect={false}
        // Keeps the device from offering this password to the next person at the till.
        autoComplete="off"
        returnKeyType="go"
        onSubmitEditing={() => canSubmit && submit()}
        error={problem !== null}
        isRefused={problem !== null && !asksTerminalPin}
        boxStyle={boxStyle}
        right={
          <TouchableOpacity
            accessibilityRole="button"
            accessibilityLabel={t(isPasswordShown ? "g_login_hide_pass" : "g_login_show_pass")}
            onPress={() => setIsPasswordShown(!isPasswordShown)}
            style={styles.eye}
          >
            {isPasswordShown ? (
              <EyeOff color={colors.muted} size={20} />
            ) : (
              <Eye color={colors.muted} size={20} />
            )}
          </TouchableOpacity>
        }
      />
      {asksTerminalPin ? (
        <TerminalPinField
          value={form.terminalPin}
          onChangeText={(terminalPin) => change({ terminalPin })}
          returnKeyType="go"
          onSubmitEditing={() => canSubmit && submit()}
          error={problem !== null}
        />
      ) : null}
      {hasFoot ? options : <PasswordSubmit {...props}>{options}</PasswordSubmit>}
    </View>
  );
}

const styles = StyleSheet.create({
  lowBox: { height: 48 },
  eye: {
    width: 44,
    height: 44,
    marginRight: -12,
    alignItems: "center",
    justifyContent: "center",
  },
  options: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-between",
    marginTop: -8,
  },
});
