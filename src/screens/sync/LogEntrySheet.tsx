import { Pressable, StyleSheet, View } from "react-native";
import type { AppLogRecord } from "../../base/appLog";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { Overlay } from "../../ui/Overlay";
import { ScrollView } from "../../ui/scrolling";
import { colors, radius, wideCenterSm } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

type LogEntrySheetProps = { record: AppLogRecord; levelText: string; onClose: () => void };

/** Shows one log entry in full, on a sheet that slides up. */
export function LogEntrySheet({ record, levelText, onClose }: LogEntrySheetProps) {
  const { t } = useLang();
  const { time, tag, message, detail } = record;
  return (
    <>
      {/* Darkens the screen. It isn't part of the overlay below, with which it would slide up. */}
      <View style={styles.shade} />
      <Overlay animationType="slide" title={t("log.detail")} onClose={onClose}>
        <Pressable aria-hidden tabIndex={-1} onPress={onClose} style={styles.outside} />
        <View style={[styles.sheet, wideCenterSm]}>
          <AppText accessibilityRole="header" weight="bold" size={20}>
            {t("log.detail")}
          </AppText>
          <AppText size={13} color={colors.muted} style={styles.about}>
            {`${time} - #${tag} - ${levelText}`}
          </AppText>
          <ScrollView style={styles.texts}>
            <AppText selectable weight="semibold" size={16} style={styles.message}>
              {message}
            </AppText>
            {detail ? (
              <AppText selectable color={colors.muted} style={styles.detail}>
                {detail}
              </AppText>
            ) : null}
          </ScrollView>
          <AppButton size="md" title={t("common.close")} onPress={onClose} style={styles.close} />
        </View>
      </Overlay>
    </>
  );
}

const styles = StyleSheet.create({
  shade: { ...StyleSheet.absoluteFill, backgroundColor: "rgba(16, 24, 69, 0.55)" },
  outside: { flex: 1, minHeight: 80 },
  sheet: {
    flexShrink: 1,
    paddingTop: 24,
    paddingHorizontal: 20,
    paddingBottom: 20,
    borderTopLeftRadius: radius.xl,
    borderTopRightRadius: radius.xl,
    backgroundColor: colors.card,
  },
  about: { marginTop: 4, lineHeight: 18 },
  texts: { flexGrow: 0, marginTop: 16 },
  message: { lineHeight: 22 },
  close: { marginTop: 20 },
  detail: { marginTop: 8, lineHeight: 21 },
});
