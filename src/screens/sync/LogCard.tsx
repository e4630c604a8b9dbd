import { memo } from "react";
import { StyleSheet, TouchableOpacity, View } from "react-native";
import type { AppLogRecord } from "../../base/appLog";
import { AppText } from "../../ui/AppText";
import { colors, radius } from "../../ui/theme";
import { StatusBadge } from "./StatusBadge";

type LogCardProps = {
  record: AppLogRecord;
  levelText: string;
  hint: string;
  onPress: (record: AppLogRecord) => void;
};

const tones = { INFO: "info", WARN: "waiting", ERROR: "bad" } as const;

export const LogCard = memo(function LogCard(props: LogCardProps) {
  const { record, levelText, hint, onPress } = props;
  const { level, time, message, tag } = record;
  return (
    <TouchableOpacity
      accessibilityRole="button"
      activeOpacity={0.8}
      onPress={() => onPress(record)}
      style={styles.card}
    >
      <View style={styles.head}>
        <StatusBadge text={levelText} tone={tones[level]} />
        <AppText size={13} color={colors.muted}>
          {time}
        </AppText>
      </View>
      <AppText weight="semibold" size={15} numberOfLines={3} style={styles.message}>
        {message}
      </AppText>
      <AppText size={13} color={colors.muted} style={styles.foot}>
        {`#${tag} - ${hint} ›`}
      </AppText>
    </TouchableOpacity>
  );
});

const styles = StyleSheet.create({
  card: {
    paddingVertical: 12,
    paddingHorizontal: 16,
    borderRadius: radius.lg,
    backgroundColor: colors.card,
  },
  head: { flexDirection: "row", alignItems: "center", justifyContent: "space-between", gap: 12 },
  message: { marginTop: 8, lineHeight: 21 },
  foot: { marginTop: 4, lineHeight: 18 },
});
