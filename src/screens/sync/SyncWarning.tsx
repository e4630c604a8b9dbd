import { StyleSheet, View } from "react-native";
import type { SyncWarnLevel } from "../../backend/outbox/syncState";
import type { TextKey } from "../../base/i18n/lookup";
import { AppText } from "../../ui/AppText";
import { CloudOff } from "../../ui/icons";
import { colors, radius } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

const warnings = {
  warn3: {
    title: "sync.warn",
    code: "sync_code_warn",
    message: "sync.warnMsg",
    ground: colors.paleAmber,
    ink: colors.amberDark,
  },
  block7: {
    title: "sync.blocked",
    code: "sync_code_block",
    message: "sync.blockedMsg",
    ground: colors.paleRed,
    ink: colors.red,
  },
} as const satisfies Record<
  Exclude<SyncWarnLevel, "ok">,
  Record<"title" | "code" | "message", TextKey> & Record<"ground" | "ink", string>
>;

/**
 * Warns that the device hasn't reached the backend for too long. `level`: "block7" if this also
 * blocks payments.
 */
export function SyncWarning({ level }: { level: keyof typeof warnings }) {
  const { t } = useLang();
  const { title, code, message, ground, ink } = warnings[level];
  return (
    <View accessibilityRole="alert" style={[styles.banner, { backgroundColor: ground }]}>
      <CloudOff color={ink} size={36} />
      <View style={styles.texts}>
        <AppText weight="bold" size={16} color={ink} style={styles.title}>
          {t(title)}
        </AppText>
        <AppText weight="semibold" size={13} color={ink} style={styles.line}>
          {t(code)}
        </AppText>
        <AppText style={styles.line}>{t(message)}</AppText>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  banner: {
    flexDirection: "row",
    alignItems: "center",
    gap: 16,
    padding: 16,
    borderRadius: radius.xl,
  },
  texts: { flex: 1 },
  title: { lineHeight: 22 },
  line: { marginTop: 2, lineHeight: 20 },
});
