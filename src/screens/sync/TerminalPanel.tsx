import { useEffect, useState } from "react";
import { StyleSheet } from "react-native";
import { fetchPosVersion, notifyTerminalVerification } from "../../lib/api/olderRoutes";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { colors } from "../../ui/theme";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";
import { Panel, PanelRow } from "./Panel";

/** Whether the backend knows this terminal, and which versions of the app it wants. */
export function TerminalPanel() {
  const { t } = useLang();
  const version = usePosVersion();
  const [busy, run] = useBusy();
  const [verified, setVerified] = useState(false);

  const verify = () =>
    run(async () => {
      setVerified(false);
      const { ok, fromDummy } = await notifyTerminalVerification("verified");
      setVerified(ok && !fromDummy);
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
      {version ? <PanelRow label="POS" value={version} /> : null}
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

/** The empty text as long as the backend has told of none. */
function usePosVersion(): string {
  const [version, setVersion] = useState("");
  useEffect(() => {
    let shown = true;
    void fetchPosVersion().then(({ latestVersion, minVersion, fromDummy }) => {
      if (shown && !fromDummy && latestVersion !== 0) {
        setVersion(`v${latestVersion} / min v${minVersion}`);
      }
    });
    return () => {
      shown = false;
    };
  }, []);
  return version;
}

const styles = StyleSheet.create({
  button: { minWidth: 88, height: 44, marginTop: 0 },
  message: { lineHeight: 20 },
});
