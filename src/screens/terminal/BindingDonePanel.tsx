import { StyleSheet, View } from "react-native";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { Check, UserRound } from "../../ui/icons";
import { colors, radius } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { setupPanelStyle } from "./setupPanelStyle";

type BindingDonePanelProps = { terminal: string; kickedUserId: string; onSignIn: () => void };

/**
 * Says that this device is now bound to the terminal. `kickedUserId`: the user whose session on the
 * terminal was ended by the binding; empty if there was none.
 */
export function BindingDonePanel({ terminal, kickedUserId, onSignIn }: BindingDonePanelProps) {
  const { t } = useLang();
  return (
    <View style={[setupPanelStyle, styles.panel]}>
      <View style={styles.mark}>
        <Check color={colors.green} size={32} />
      </View>
      <AppText accessibilityRole="header" weight="bold" size={20} style={styles.centred}>
        {t("bind_success")}
      </AppText>
      <AppText size={15} color={colors.muted} style={[styles.centred, styles.terminal]}>
        {terminal}
      </AppText>
      {kickedUserId ? (
        <View style={styles.user}>
          <UserRound color={colors.amberDark} size={20} />
          <View style={styles.userTexts}>
            <AppText weight="semibold" size={16}>
              {kickedUserId}
            </AppText>
            <AppText size={13} color={colors.muted} style={styles.kicked}>
              {t("inst_kicked")}
            </AppText>
          </View>
        </View>
      ) : null}
      <AppButton title={t("title_login")} onPress={onSignIn} style={styles.button} />
    </View>
  );
}

const styles = StyleSheet.create({
  panel: { alignItems: "center" },
  mark: {
    marginBottom: 16,
    padding: 16,
    borderRadius: radius.pill,
    backgroundColor: colors.paleGreen,
  },
  centred: { textAlign: "center" },
  terminal: { marginTop: 6, lineHeight: 22 },
  user: {
    alignSelf: "stretch",
    flexDirection: "row",
    gap: 10,
    marginTop: 16,
    padding: 14,
    borderRadius: radius.lg,
    backgroundColor: colors.paleAmber,
  },
  button: { marginTop: 24 },
  userTexts: { flex: 1 },
  kicked: { marginTop: 2, lineHeight: 18 },
});
