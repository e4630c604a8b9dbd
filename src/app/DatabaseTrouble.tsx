import { StyleSheet, View } from "react-native";
import { appAlert } from "../base/alerts";
import { AppText } from "../ui/AppText";
import { AppButton } from "../ui/Button";
import { ScreenRoot } from "../ui/ScreenRoot";
import { colors, wideCenterSm } from "../ui/theme";
import { useLang } from "../ui/useLang";

export type DatabaseProblem = "elsewhere" | "closed" | "damaged";

const texts = {
  id: {
    elsewhere: {
      title: "Tamboru sudah terbuka di tab lain",
      body: "Data kasir hanya bisa dipakai satu tab. Tutup tab yang lain, lalu coba lagi di sini.",
    },
    closed: {
      title: "Data kasir tidak bisa dibuka",
      body: "Tanpa data itu tidak ada penjualan yang tersimpan. Coba lagi, atau mulai ulang perangkat ini.",
    },
    damaged: {
      title: "Data kasir di perangkat ini rusak",
      body: "Tanpa data itu tidak ada penjualan yang tersimpan. Coba lagi dulu. Kalau tetap gagal, mulai dengan data baru: menu, meja dan member diambil lagi dari server, dan penjualan yang belum terkirim tetap dikirim.",
    },
    retry: "Coba lagi",
    anew: "Mulai dengan data baru",
    ask: "Mulai dengan data baru?",
    askBody: "Data lama tidak dihapus, tetapi tidak dipakai lagi. Riwayat di perangkat ini kosong.",
    cancel: "Batal",
  },
  en: {
    elsewhere: {
      title: "Tamboru is open in another tab",
      body: "Only one tab can use the till's data. Close the other tab, then try again here.",
    },
    closed: {
      title: "The till's data can't be opened",
      body: "Without it, nothing that is sold would be kept. Try again, or restart this device.",
    },
    damaged: {
      title: "The till's data on this device is damaged",
      body: "Without it, nothing that is sold would be kept. Try again first. If that fails, begin with new data: menu, tables and members come back from the server, and sales that still wait are sent.",
    },
    retry: "Try again",
    anew: "Begin with new data",
    ask: "Begin with new data?",
    askBody:
      "The old data is not deleted, but it is no longer used. The history on this device starts empty.",
    cancel: "Cancel",
  },
} as const;

type DatabaseTroubleProps = {
  problem: DatabaseProblem;
  onRetry: () => void;
  onBeginAnew: () => void;
};

/** In place of an app that would silently keep nothing. */
export function DatabaseTrouble({ problem, onRetry, onBeginAnew }: DatabaseTroubleProps) {
  const words = texts[useLang().lang];
  const { title, body } = words[problem];
  const askAnew = () =>
    appAlert(words.ask, words.askBody, [
      { text: words.cancel, style: "cancel" },
      { text: words.anew, style: "destructive", onPress: onBeginAnew },
    ]);
  return (
    <ScreenRoot style={styles.screen}>
      <View style={[styles.content, wideCenterSm]}>
        <AppText accessibilityRole="header" weight="bold" size={22} style={styles.centred}>
          {title}
        </AppText>
        <AppText size={16} color={colors.muted} style={[styles.centred, styles.body]}>
          {body}
        </AppText>
        <AppButton title={words.retry} onPress={onRetry} />
        {problem === "damaged" ? (
          <AppButton variant="secondary" title={words.anew} onPress={askAnew} />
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
