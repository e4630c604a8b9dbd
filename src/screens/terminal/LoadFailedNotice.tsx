import { StyleSheet, View } from "react-native";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { colors, radius } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

/** Says that a list couldn't be loaded from the backend. Has a button that tries again. */
export function LoadFailedNotice({ onRetry }: { onRetry: () => void }) {
  const { t } = useLang();
  return (
    <View accessibilityRole="alert" style={styles.row}>
      <AppText weight="medium" color={colors.red} style={styles.text}>
        {t("need_be")}
      </AppText>
      <AppButton
        size="sm"
        variant="secondary"
        fullWidth={false}
        title={t("db_retry")}
        onPress={onRetry}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    marginTop: 16,
    padding: 12,
    borderRadius: radius.lg,
    backgroundColor: colors.paleRed,
  },
  text: { flex: 1, lineHeight: 20 },
});
