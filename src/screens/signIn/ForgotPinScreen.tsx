import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { type PinResetOutcome, resetPin } from "../../staff/signIn/pinReset";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { ErrorRow } from "../../ui/ErrorRow";
import { AppInput } from "../../ui/Input";
import { KeyRound } from "../../ui/icons";
import { MAX_STAFF_PIN_DIGITS } from "../../ui/PinField";
import { PinInput } from "../../ui/PinInput";
import { ScreenHeader } from "../../ui/ScreenHeader";
import { ScrollView } from "../../ui/scrolling";
import { colors, radius, useIsLowWindow, useIsWide, wideCenterSm } from "../../ui/theme";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";
import { goBack } from "../navigation";

/** Lets staff who have forgotten their PIN set a new one. This works only with the backend. */
export function ForgotPinScreen() {
  const { t } = useLang();
  const wide = useIsWide();
  const isLow = useIsLowWindow();
  const [busy, run] = useBusy();
  const [user, setUser] = useState("");
  const [newPin, setNewPin] = useState("");
  const [repeated, setRepeated] = useState("");
  const [outcome, setOutcome] = useState<PinResetOutcome | null>(null);

  const change = (set: (text: string) => void) => (text: string) => {
    set(text);
    setOutcome(null);
  };
  const send = () =>
    run(async () => {
      setOutcome(null);
      setOutcome(await resetPin(user.trim(), newPin, repeated));
    });
  const canSend = !busy && user.trim() !== "" && newPin !== "" && repeated !== "";

  const errors: Partial<Record<PinResetOutcome, string>> = {
    short: t("g_forgot_short"),
    different: t("g_forgot_mismatch"),
    weak: t("pin_weak"),
    unbound: t("forgot_unbound"),
    rejected: t("forgot_rejected"),
    unanswered: t("g_forgot_unanswered"),
  };
  const boxStyle = isLow ? styles.lowBox : null;
  const error = outcome && errors[outcome];
  const isFinished = outcome === "done" || outcome === "offline";

  return (
    <View style={styles.screen}>
      <ScreenHeader title={t("title_forgot_pin")} onBack={goBack} />
      <ScrollView contentContainerStyle={[styles.content, { paddingVertical: isLow ? 12 : 24 }]}>
        <View style={wideCenterSm}>
          {isLow ? null : (
            <View style={styles.art}>
              <KeyRound color={colors.orange} size={wide ? 52 : 40} />
            </View>
          )}
          {isFinished ? (
            <>
              <AppText size={wide ? 17 : 15} style={[styles.centred, styles.lead]}>
                {outcome === "done"
                  ? fillPlaceholders(t("forgot_reset_ok"), {
                      user: user || t("g_forgot_cashier_fb"),
                    })
                  : t("g_forgot_offline")}
              </AppText>
              <AppButton title={t("g_forgot_back")} onPress={goBack} style={styles.button} />
            </>
          ) : (
            <>
              <AppText
                size={wide ? 17 : 15}
                color={colors.muted}
                style={[styles.centred, styles.lead]}
              >
                {t("g_forgot_desc")}
              </AppText>
              <View style={isLow ? styles.lowFields : styles.fields}>
                <AppInput
                  autoFocus
                  label={t("g_forgot_label")}
                  value={user}
                  onChangeText={change(setUser)}
                  placeholder={t("g_forgot_ph")}
                  autoCapitalize="none"
                  autoCorrect={false}
                  boxStyle={boxStyle}
                />
                <PinInput
                  label={t("g_forgot_new")}
                  value={newPin}
                  onChangeText={change(setNewPin)}
                  placeholder={t("login_pin_ph")}
                  maxLength={MAX_STAFF_PIN_DIGITS}
                  boxStyle={boxStyle}
                />
                <PinInput
                  label={t("att_confirm_label")}
                  value={repeated}
                  onChangeText={change(setRepeated)}
                  placeholder={t("g_forgot_repeat_ph")}
                  maxLength={MAX_STAFF_PIN_DIGITS}
                  boxStyle={boxStyle}
                  onSubmitEditing={() => canSend && send()}
                />
                {error ? <ErrorRow text={error} /> : null}
              </View>
              <AppButton
                title={t(busy ? "g_forgot_sending" : "g_forgot_send")}
                disabled={!canSend}
                onPress={send}
                style={{ marginTop: isLow ? 12 : 24 }}
              />
            </>
          )}
        </View>
      </ScrollView>
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: colors.bg },
  content: {
    flexGrow: 1,
    justifyContent: "center",
    paddingHorizontal: 20,
  },
  art: {
    alignSelf: "center",
    marginBottom: 16,
    padding: 24,
    borderRadius: radius.pill,
    backgroundColor: colors.paleOrange,
  },
  centred: { textAlign: "center" },
  lead: { marginTop: 8, lineHeight: 24 },
  fields: { gap: 16, marginTop: 24 },
  lowFields: { gap: 10, marginTop: 12 },
  lowBox: { height: 48 },
  button: { marginTop: 24 },
});
