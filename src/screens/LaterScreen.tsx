import { StyleSheet, View } from "react-native";
import { isLoggedIn, logout } from "../session/session";
import { AppText } from "../ui/AppText";
import { AppButton } from "../ui/Button";
import { ScreenHeader } from "../ui/ScreenHeader";
import { colors } from "../ui/theme";
import { useLang } from "../ui/useLang";
import { canGoBack, goBack, openRoute } from "./navigation";

/** Holds the place of a screen that is still to come: its title, a way back and one out. */
export function LaterScreen({ title }: { title: string }) {
  const { t } = useLang();
  return (
    <View style={styles.screen}>
      <ScreenHeader title={title} onBack={canGoBack() ? goBack : undefined} />
      <AppText color={colors.muted} style={styles.words}>
        {`${title} ${t("dash_not_available")}`}
      </AppText>
      {isLoggedIn() ? (
        <View style={styles.ways}>
          <AppButton title={t("settings.sync")} onPress={() => openRoute("Sync")} />
          <AppButton
            variant="secondary"
            title={t("settings.log")}
            onPress={() => openRoute("Log")}
          />
          <AppButton variant="secondary" title={t("action_logout")} onPress={logout} />
        </View>
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: colors.bg },
  ways: { alignSelf: "center", width: 280, gap: 16, marginTop: 24 },
  words: { marginTop: 24, paddingHorizontal: 20, textAlign: "center" },
});
