import { useState } from "react";
import { StyleSheet } from "react-native";
import { fill } from "../../lib/i18n/fill";
import { closePinStage } from "../../lib/signIn/pendingPin";
import type { PinOutcome, PinStage } from "../../lib/signIn/pinOutcome";
import { MIN_PIN_DIGITS, submitStaffPin } from "../../lib/signIn/pinStage";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { Dialog } from "../../ui/Dialog";
import { PinInput } from "../../ui/PinInput";
import { TextLink } from "../../ui/TextLink";
import { colors } from "../../ui/theme";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";
import { useRequestSignal } from "../../ui/useRequestSignal";
import { TakeoverDialog } from "./TakeoverDialog";

/** The last step of every sign-in. */
export function StaffPinDialog({ stage }: { stage: PinStage }) {
  const { t } = useLang();
  const [busy, run] = useBusy();
  const nextSignal = useRequestSignal();
  const [pin, setPin] = useState("");
  const [error, setError] = useState("");
  const [takeover, setTakeover] = useState<(PinOutcome & { kind: "takeover" }) | null>(null);

  const show = (outcome: PinOutcome) => {
    if (outcome.kind === "done") closePinStage();
    if (outcome.kind === "refused") setError(outcome.text);
    setTakeover(outcome.kind === "takeover" ? outcome : null);
  };
  const submit = () =>
    run(async () => {
      setError("");
      const signal = nextSignal();
      const outcome = await submitStaffPin(stage, pin, signal);
      if (!signal.aborted) show(outcome);
    });
  const canSubmit = !busy && pin.length >= MIN_PIN_DIGITS;

  return (
    <Dialog title={t("login_pin_title")} onClose={closePinStage}>
      <AppText weight="semibold" size={15} style={styles.user}>
        {fill(t("login_pin_for"), { user: stage.username })}
      </AppText>
      <AppText color={colors.muted} style={styles.hint}>
        {t("login_pin_hint")}
      </AppText>
      <PinInput
        autoFocus
        accessibilityLabel={t("login_pin_title")}
        placeholder={t("login_pin_ph")}
        value={pin}
        onChangeText={(typed) => {
          setPin(typed);
          setError("");
        }}
        returnKeyType="go"
        submitBehavior="submit"
        onSubmitEditing={() => canSubmit && submit()}
        error={error}
        style={pin !== "" && styles.digits}
      />
      <AppText size={13} color={colors.muted} style={styles.ownerHint}>
        {t("login_pin_owner_hint")}
      </AppText>
      <AppButton
        title={t(busy ? "login_verifying" : "g_login_submit")}
        disabled={!canSubmit}
        onPress={submit}
      />
      <TextLink title={t("cancel")} onPress={closePinStage} style={styles.cancel} />
      {takeover ? (
        <TakeoverDialog
          kickedUserId={takeover.kickedUserId}
          onCancel={() => setTakeover(null)}
          onConfirm={() => {
            setTakeover(null);
            void run(async () => show(await takeover.confirm()));
          }}
        />
      ) : null}
    </Dialog>
  );
}

const styles = StyleSheet.create({
  user: { marginTop: 8, lineHeight: 22 },
  hint: { marginTop: 2, marginBottom: 16, lineHeight: 20 },
  digits: { fontSize: 24, letterSpacing: 6 },
  ownerHint: { marginTop: 12, lineHeight: 18 },
  cancel: { alignSelf: "center", marginTop: 8, marginBottom: -8 },
});
