import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { fetchPosVersion, notifyTerminalVerification } from "../../backend/api/olderRoutes";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { Panel } from "../../ui/Panel";
import { TotalRow } from "../../ui/TotalRow";
import { colors } from "../../ui/theme";
import { useAnswer } from "../../ui/useAnswer";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";

/** Whether the backend knows this terminal, and which versions of the app it wants. */
export function TerminalPanel() {
  const { t } = useLang();
  const [version] = useAnswer(fetchPosVersion);
  const [busy, run] = useBusy();
  const [verified, setVerified] = useState(false);

  const verify = () =>
    run(async () => {
      setVerified(false);
      const answer = await notifyTerminalVerification("verified").catch(() => null);
      setVerified(answer?.ok === true && !answer.fromDummy);
    });

  return (
    <Panel
      title={t("about.terminal")}
      right={
        <AppButton
          size="sm"
          variant="secondary"
          fullWidth={false}
          title={t("vou_check")}
          disabled={busy}
          onPress={verify}
          style={styles.button}
        />
      }
    >
      {version && !version.fromDummy && version.latestVersion !== 0 ? (
        <View style={styles.version}>
          <TotalRow label="POS" amount={`v${version.latestVersion} / min v${version.minVersion}`} />
        </View>
      ) : null}
      {verified ? (
        <AppText
          accessibilityLiveRegion="polite"
          weight="medium"
          color={colors.greenDark}
          style={styles.message}
        >
          {t("term_verify_ok")}
        </AppText>
      ) : null}
    </Panel>
  );
}

const styles = StyleSheet.create({
  button: { minWidth: 88, height: 44 },
  // The button beside the title reaches below it.
  version: { marginTop: 6 },
  message: { lineHeight: 20 },
});
