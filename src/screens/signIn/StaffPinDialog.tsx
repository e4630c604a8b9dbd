import { useState } from "react";
import { StyleSheet } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { closePinStage } from "../../staff/signIn/pendingPin";
import type { PinOutcome, PinStage } from "../../staff/signIn/pinOutcome";
import { submitStaffPin } from "../../staff/signIn/pinStage";
import { AppText } from "../../ui/AppText";
import { PinDialog } from "../../ui/PinDialog";
import { colors } from "../../ui/theme";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";
import { useRequestSignal } from "../../ui/useRequestSignal";
import { SessionTakeoverDialog } from "./SessionTakeoverDialog";

/**
 * Asks for the user's PIN, or for that of an owner who approves the sign-in. This is the last step
 * of every sign-in.
 */
export function StaffPinDialog({ stage }: { stage: PinStage }) {
  const { t } = useLang();
  const [busy, run] = useBusy();
  const nextSignal = useRequestSignal();
  const [error, setError] = useState("");
  const [takeover, setTakeover] = useState<(PinOutcome & { kind: "takeover" }) | null>(null);

  const handleOutcome = (outcome: PinOutcome) => {
    if (outcome.kind === "done") closePinStage();
    if (outcome.kind === "refused") setError(outcome.text);
    setTakeover(outcome.kind === "takeover" ? outcome : null);
  };
  const submit = (pin: string) =>
    run(async () => {
      setError("");
      const signal = nextSignal();
      const outcome = await submitStaffPin(stage, pin, signal);
      if (!signal.aborted) handleOutcome(outcome);
    });

  return (
    <PinDialog
      title={t("login_pin_title")}
      intro={
        <>
          <AppText weight="semibold" size={15} style={styles.user}>
            {fillPlaceholders(t("login_pin_for"), { user: stage.username })}
          </AppText>
          <AppText color={colors.muted} style={styles.hint}>
            {t("login_pin_hint")}
          </AppText>
        </>
      }
      placeholder={t("login_pin_ph")}
      note={
        <AppText size={13} color={colors.muted} style={styles.ownerHint}>
          {t("login_pin_owner_hint")}
        </AppText>
      }
      error={error}
      busy={busy}
      button={{ title: t(busy ? "login_verifying" : "g_login_submit") }}
      cancelTitle={t("cancel")}
      onType={() => setError("")}
      onSubmit={submit}
      onClose={closePinStage}
    >
      {takeover ? (
        <SessionTakeoverDialog
          kickedUserId={takeover.kickedUserId}
          onCancel={() => setTakeover(null)}
          onConfirm={() => {
            setTakeover(null);
            void run(async () => handleOutcome(await takeover.confirm()));
          }}
        />
      ) : null}
    </PinDialog>
  );
}

const styles = StyleSheet.create({
  user: { marginTop: 8, lineHeight: 22 },
  hint: { marginTop: 2, lineHeight: 20 },
  ownerHint: { marginTop: 12, lineHeight: 18 },
});
