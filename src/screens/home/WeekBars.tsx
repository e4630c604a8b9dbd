import { StyleSheet, View } from "react-native";
import type { DayPoint } from "../../shop/dashboard/salesFigures";
import { AppText } from "../../ui/AppText";
import { FittedMoney } from "../../ui/Money";
import { colors, radius } from "../../ui/theme";
import { EmptyChart } from "./EmptyChart";

type WeekBarsProps = {
  data: readonly DayPoint[];
  emptyText: string;
  /** Shortens an amount so that it fits above a bar. */
  fmtCompact: (amount: number) => string;
};

/** A bar chart with the sales of today and the six days before. */
export function WeekBars({ data, emptyText, fmtCompact }: WeekBarsProps) {
  if (!data.some(({ t }) => t > 0)) return <EmptyChart text={emptyText} />;
  const scale = Math.max(1, ...data.map(({ t }) => t));
  return (
    <View style={styles.columns}>
      {data.map(({ d, label, t, today }) => {
        const height = Math.max(4, Math.round((t / scale) * 100));
        const weight = today ? "bold" : "regular";
        return (
          <View key={d} accessible aria-label={`${label}: ${fmtCompact(t)}`} style={styles.column}>
            <FittedMoney text={fmtCompact(t)} size={12} weight={weight} style={styles.figure} />
            <View style={styles.track}>
              <View style={[styles.bar, today && styles.today, { height: `${height}%` }]} />
            </View>
            <AppText size={12} weight={weight} color={today ? colors.text : colors.muted}>
              {label}
            </AppText>
          </View>
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  // An amount can be wider than its bar's background, so the space between the bars belongs to the
  // columns.
  columns: { flexGrow: 1, flexDirection: "row", marginHorizontal: -3 },
  column: { flex: 1, alignItems: "center", gap: 6 },
  figure: { alignSelf: "stretch" },
  track: {
    alignSelf: "stretch",
    // The chart grows with its card, which is as high as the card beside it.
    flexGrow: 1,
    minHeight: 104,
    marginHorizontal: 3,
    alignItems: "center",
    borderRadius: radius.xs,
    backgroundColor: colors.bg,
  },
  bar: {
    position: "absolute",
    bottom: 0,
    width: 20,
    minHeight: 4,
    borderRadius: radius.xs,
    backgroundColor: colors.navy,
  },
  today: { width: 24, backgroundColor: colors.orange },
});
