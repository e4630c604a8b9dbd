import { useEffect, useRef, useState } from "react";
import { StyleSheet, type TextInput, TouchableOpacity, View } from "react-native";
import { AppButton } from "../../ui/Button";
import { ErrorRow } from "../../ui/ErrorRow";
import { AppInput } from "../../ui/Input";
import { Eye, EyeOff } from "../../ui/icons";
import { TextLink } from "../../ui/TextLink";
import { colors, useIsLowWindow } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { openRoute } from "../navigation";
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
} & Pick<
  ReturnType<typeof usePasswordForm>,
  "form" | "change" | "submit" | "busy" | "problem" | "asksTerminalPin"
>;

export function PasswordFields(props: PasswordFieldsProps) {
  const { isReady, form, change, submit, busy, problem, asksTerminalPin } = props;
  const { t } = useLang();
  const isLow = useIsLowWindow();
  const userField = useRef<TextInput>(null);
  const passwordField = useRef<TextInput>(null);
  const [isPasswordShown, setIsPasswordShown] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, to the first field that is empty
  useEffect(() => {
    if (isReady) (form.username === "" ? userField : passwordField).current?.focus();
  }, [isReady]);
  const canSubmit = !busy && form.username.trim() !== "" && form.password !== "";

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
      {problem ? (
        <ErrorRow text={problem.kind === "refused" ? problem.text : t("g_login_error_local")} />
      ) : null}
      {problem?.kind === "refused" ? (
        <TextLink
          title={t("login_claim")}
          onPress={() => openRoute("BranchPicker")}
          style={styles.claim}
        />
      ) : null}
      <View style={styles.options}>
        <RememberMeCheckbox />
        <TextLink title={t("g_login_forgot")} onPress={() => openRoute("ForgotPin")} />
      </View>
      <AppButton
        title={t(busy ? "login_verifying" : "g_login_submit")}
        disabled={!canSubmit}
        onPress={submit}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  eye: {
    width: 44,
    height: 44,
    marginRight: -12,
    alignItems: "center",
    justifyContent: "center",
  },
  claim: { alignSelf: "flex-start", marginVertical: -8 },
  options: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-between",
    marginTop: -8,
  },
});
