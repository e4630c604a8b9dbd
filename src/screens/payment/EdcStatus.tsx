import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { NATIVE_PREF_KEYS } from "../../session/device/nativePrefKeys";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { ErrorRow } from "../../ui/ErrorRow";
import { Panel } from "../../ui/Panel";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import type { EdcPaymentState } from "./useEdcPayment";

type EdcStatusProps = Pick<EdcPaymentState, "phase" | "secondsLeft" | "waitAgain"> & {
  onCardRead: () => void;
};

/** Shows how long the app still waits for the card, or that the card machine hasn't answered. */
export function EdcStatus({ phase, secondsLeft, waitAgain, onCardRead }: EdcStatusProps) {
  const { t } = useLang();
  const { bcaApos, bcaAposCallback } = NATIVE_PREF_KEYS;
  return (
    <Panel title={t("edc_status")}>
      {phase === "waiting" ? (
        <>
          <AppText size={16}>{fillPlaceholders(t("edc_waiting"), { s: secondsLeft })}</AppText>
          <AppButton
            size="md"
            variant="secondary"
            title={`${t("edc_cardread")} ›`}
            onPress={onCardRead}
          />
        </>
      ) : null}
      {phase === "error" ? (
        <>
          <ErrorRow text={t("edc_noresp")} />
          <AppButton size="md" variant="secondary" title={t("edc_retry")} onPress={waitAgain} />
        </>
      ) : null}
      <AppText size={12} color={colors.muted}>
        {`${bcaApos} / ${bcaAposCallback}`}
      </AppText>
    </Panel>
  );
}
