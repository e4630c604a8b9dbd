import { ActivityIndicator, StyleSheet, View } from "react-native";
import { appAlert } from "../base/alerts";
import { AppText } from "../ui/AppText";
import { AppButton } from "../ui/Button";
import { ScreenRoot } from "../ui/ScreenRoot";
import { colors, wideCenterSm } from "../ui/theme";
import { useLang } from "../ui/useLang";

/**
 * Why the database can't be used. "elsewhere": another browser tab has it open. "damaged": its file
 * is damaged or has disappeared. "closed": it can't be opened for another reason. "indexing": it is
 * being updated, which takes a while.
 */
export type DatabaseProblem = "elsewhere" | "closed" | "damaged" | "indexing";

type DatabaseProblemScreenProps = {
  problem: DatabaseProblem;
  onRetry: () => void;
  onBeginAnew: () => void;
};

/**
 * Shown in place of the app while the database can't be used, because no sale would be stored.
 * `onBeginAnew`: starts with an empty database.
 */
export function DatabaseProblemScreen({
  problem,
  onRetry,
  onBeginAnew,
}: DatabaseProblemScreenProps) {
  const { t } = useLang();
  const confirmNewDatabase = () =>
    appAlert(t("db_anew_ask"), t("db_anew_body"), [
      { text: t("c_cancel"), style: "cancel" },
      { text: t("db_anew"), style: "destructive", onPress: onBeginAnew },
    ]);
  return (
    <ScreenRoot style={styles.screen}>
      <View style={[styles.content, wideCenterSm]}>
        <AppText accessibilityRole="header" weight="bold" size={22} style={styles.centred}>
          {t(`db_${problem}_title`)}
        </AppText>
        <AppText size={16} color={colors.muted} style={[styles.centred, styles.body]}>
          {t(`db_${problem}_body`)}
        </AppText>
        {problem === "indexing" ? (
          <ActivityIndicator size="large" color={colors.orange} />
        ) : (
          <AppButton title={t("db_retry")} onPress={onRetry} />
        )}
        {problem === "damaged" ? (
          <AppButton variant="secondary" title={t("db_anew")} onPress={confirmNewDatabase} />
        ) : null}
      </View>
    </ScreenRoot>
  );
}

const styles = StyleSheet.create({
  screen: { backgroundColor: colors.bg },
  content: { flex: 1, justifyContent: "center", gap: 12, padding: 24 },
  centred: { textAlign: "center" },
  body: { marginBottom: 12, lineHeight: 24 },
});
