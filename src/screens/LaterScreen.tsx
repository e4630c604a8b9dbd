import { StyleSheet, View } from "react-native";
import { isLoggedIn, logout } from "../session/session";
import { AppButton } from "../ui/Button";
import { ScreenHeader } from "../ui/ScreenHeader";
import { colors } from "../ui/theme";
import { useLang } from "../ui/useLang";
import { canGoBack, goBack } from "./navigation";

/** Holds the place of a screen that is still to come: its title, a way back and one out. */
export function LaterScreen({ title, hasBar }: { title: string; hasBar: boolean }) {
  const { t } = useLang();
  return (
    <View style={styles.screen}>
      {hasBar ? null : <ScreenHeader title={title} onBack={canGoBack() ? goBack : undefined} />}
      {isLoggedIn() ? (
        <AppButton
          variant="secondary"
          fullWidth={false}
          title={t("action_logout")}
          onPress={logout}
          style={styles.signOut}
        />
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: colors.bg },
  signOut: { alignSelf: "center", minWidth: 200, marginTop: 40 },
});
