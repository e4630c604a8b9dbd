import { StyleSheet, View } from "react-native";
import { AppText } from "../ui/AppText";
import { AppButton } from "../ui/Button";
import { ScreenRoot } from "../ui/ScreenRoot";
import { colors, wideCenterSm } from "../ui/theme";
import { useLang } from "../ui/useLang";

const texts = {
  id: {
    title: "Tamboru sudah terbuka di tab lain",
    body: "Data kasir hanya bisa dipakai satu tab. Tutup tab yang lain, lalu coba lagi di sini.",
    retry: "Coba lagi",
  },
  en: {
    title: "Tamboru is open in another tab",
    body: "Only one tab can use the till's data. Close the other tab, then try again here.",
    retry: "Try again",
  },
} as const;

/** In place of an app that would silently keep nothing. */
export function OpenElsewhere({ onRetry }: { onRetry: () => void }) {
  const { title, body, retry } = texts[useLang().lang];
  return (
    <ScreenRoot style={styles.screen}>
      <View style={[styles.content, wideCenterSm]}>
        <AppText accessibilityRole="header" weight="bold" size={22} style={styles.centred}>
          {title}
        </AppText>
        <AppText size={16} color={colors.muted} style={[styles.centred, styles.body]}>
          {body}
        </AppText>
        <AppButton title={retry} onPress={onRetry} />
      </View>
    </ScreenRoot>
  );
}

const styles = StyleSheet.create({
  screen: { backgroundColor: colors.bg },
  content: { flex: 1, justifyContent: "center", padding: 24 },
  centred: { textAlign: "center" },
  body: { marginTop: 8, marginBottom: 8, lineHeight: 24 },
});
