import { StyleSheet, View } from "react-native";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { Dialog } from "../../ui/Dialog";
import { UserRound } from "../../ui/icons";
import { TextLink } from "../../ui/TextLink";
import { colors, radius } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

type SessionTakeoverDialogProps = {
  kickedUserId: string;
  onConfirm: () => void;
  onCancel: () => void;
};

/**
 * Asks the user whether to finish a sign-in for which the backend has ended another user's session
 * on this terminal.
 */
export function SessionTakeoverDialog({
  kickedUserId,
  onConfirm,
  onCancel,
}: SessionTakeoverDialogProps) {
  const { t } = useLang();
  return (
    <Dialog title={t("takeover_title")} onClose={onCancel}>
      <AppText size={15} color={colors.muted} style={styles.text}>
        {t("takeover_msg")}
      </AppText>
      <View style={styles.user}>
        <UserRound color={colors.amberDark} size={20} />
        <AppText weight="semibold" size={16} style={styles.name}>
          {kickedUserId}
        </AppText>
      </View>
      <AppButton title={t("g_login_help_ok")} onPress={onConfirm} style={styles.confirm} />
      <TextLink title={t("cancel")} onPress={onCancel} style={styles.cancel} />
    </Dialog>
  );
}

const styles = StyleSheet.create({
  text: { marginTop: 8, lineHeight: 22 },
  user: {
    flexDirection: "row",
    alignItems: "center",
    gap: 10,
    marginTop: 16,
    padding: 14,
    borderRadius: radius.lg,
    backgroundColor: colors.paleAmber,
  },
  // Without this, a browser wouldn't wrap a long name.
  name: { flex: 1, minWidth: 0 },
  confirm: { marginTop: 16 },
  cancel: { alignSelf: "center", marginTop: 8, marginBottom: -8 },
});
