import { StyleSheet, View } from "react-native";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { Panel } from "../../ui/Panel";
import { TotalRow } from "../../ui/TotalRow";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { useTerminalCheck } from "./useTerminalCheck";

/**
 * Has a button that reports this terminal to the backend as verified, and says if the backend has
 * confirmed that. Also shows the latest app version, and the oldest version that the backend
 * accepts.
 */
export function TerminalCheckPanel() {
  const { t } = useLang();
  const { versions, busy, isVerified, verify } = useTerminalCheck();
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
      {versions ? (
        <View style={styles.version}>
          <TotalRow label="POS" amount={versions} />
        </View>
      ) : null}
      {isVerified ? (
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
  // Keeps clear of the button beside the title, which is higher than the title.
  version: { marginTop: 6 },
  message: { lineHeight: 20 },
});
