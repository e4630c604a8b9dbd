import { StyleSheet, View } from "react-native";
import type { OutboxItem } from "../../backend/outbox/outboxItem";
import { AppText } from "../../ui/AppText";
import { colors, radius } from "../../ui/theme";
import type { OutboxView } from "./outboxView";
import { StatusBadge } from "./StatusBadge";

type OutboxCardProps = { item: OutboxView; statusText: string };

const tones = {
  terkirim: "good",
  gagal: "bad",
  antre: "waiting",
} as const satisfies Record<OutboxItem["status"], string>;

/** One entry of the outbox, with its status. */
export function OutboxCard({ item, statusText }: OutboxCardProps) {
  const { kind, text, note, time, status } = item;
  return (
    <View style={styles.card}>
      <View style={styles.head}>
        <AppText weight="bold" size={13} color={colors.muted}>
          {kind}
        </AppText>
        <AppText size={13} color={colors.muted} style={styles.time}>
          {time}
        </AppText>
        <StatusBadge text={statusText} tone={tones[status] ?? "waiting"} />
      </View>
      <AppText weight="semibold" size={16} style={styles.text}>
        {text}
      </AppText>
      {note ? (
        <AppText color={status === "gagal" ? colors.red : colors.muted} style={styles.note}>
          {note}
        </AppText>
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  card: {
    paddingVertical: 12,
    paddingHorizontal: 16,
    borderRadius: radius.lg,
    backgroundColor: colors.card,
  },
  head: { flexDirection: "row", alignItems: "center", gap: 12 },
  text: { marginTop: 4, lineHeight: 22 },
  note: { marginTop: 4, lineHeight: 20 },
  time: { flex: 1 },
});
