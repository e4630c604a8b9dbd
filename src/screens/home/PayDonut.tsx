import { StyleSheet, View } from "react-native";
import type { PayMixSlice } from "../../shop/dashboard/salesFigures";
import { methodLabel } from "../../shop/sales/methodLabel";
import { AppText } from "../../ui/AppText";
import { MoneyText } from "../../ui/Money";
import { colors, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { EmptyChart } from "./EmptyChart";

export const SLICE_COLORS = [
  colors.navy,
  colors.green,
  colors.orange,
  colors.blue,
  colors.amber,
  colors.red,
] as const;

const colorOf = (position: number) => SLICE_COLORS[position % SLICE_COLORS.length];

type PayDonutProps = {
  data: readonly PayMixSlice[];
  /** The colour of the card behind the chart. */
  surface: string;
  emptyText: string;
  centerValue: string;
  centerSub: string;
  fmtAmt: (amount: number) => string;
};

/** A ring chart with today's payments by method, and its legend. */
export function PayDonut(props: PayDonutProps) {
  const { data, surface, emptyText, centerValue, centerSub, fmtAmt } = props;
  const { t } = useLang();
  const wide = useIsWide();
  const total = data.reduce((sum, { t }) => sum + t, 0);
  if (total <= 0) return <EmptyChart text={emptyText} />;
  return (
    <View style={styles.chart}>
      <View style={styles.disc}>
        {arcsOf(data, total).map((arc) => (
          <Arc key={arc.from} {...arc} />
        ))}
        <View style={[styles.hole, { backgroundColor: surface }]}>
          <AppText
            weight="bold"
            size={17}
            allowFontScaling={false}
            color={colors.navy}
            numberOfLines={1}
          >
            {centerValue}
          </AppText>
          <AppText size={11} allowFontScaling={false} color={colors.muted} numberOfLines={1}>
            {centerSub}
          </AppText>
        </View>
      </View>
      <View style={styles.legend}>
        {data.map(({ m, t: amount }, position) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: two methods may have the same name
          <View key={position} style={[styles.row, wide && styles.rowWide]}>
            <View style={styles.name}>
              <View style={[styles.dot, { backgroundColor: colorOf(position) }]} />
              <AppText weight="semibold" size={15} numberOfLines={1} style={styles.method}>
                {methodLabel(m, t)}
              </AppText>
            </View>
            <MoneyText
              text={`${Math.round((amount / total) * 100)}% · ${fmtAmt(amount)}`}
              style={wide ? styles.atEnd : styles.below}
            />
          </View>
        ))}
      </View>
    </View>
  );
}

type ArcProps = { from: number; sweep: number; color: string | undefined };

/**
 * The arcs of the ring: their start and length in degrees, clockwise from the top. An arc covers
 * 180 degrees at most, because it is drawn as half a disc. So a larger share has two arcs.
 */
function arcsOf(data: readonly PayMixSlice[], total: number): ArcProps[] {
  let from = 0;
  return data.flatMap(({ t }, position) => {
    const sweep = (t / total) * 360;
    const color = colorOf(position);
    const first = { from, sweep: Math.min(sweep, 180), color };
    const rest = { from: from + 180, sweep: sweep - 180, color };
    from += sweep;
    return [first, rest].filter((arc) => arc.sweep > 0);
  });
}

function Arc({ from, sweep, color }: ArcProps) {
  return (
    <View style={[styles.turned, { transform: [{ rotate: `${from}deg` }] }]}>
      <View style={styles.rightHalf}>
        <View style={[styles.swept, { transform: [{ rotate: `${sweep}deg` }] }]}>
          <View style={[styles.leftHalf, { backgroundColor: color }]} />
        </View>
      </View>
    </View>
  );
}

const SIZE = 148;
const HALF = SIZE / 2;

const styles = StyleSheet.create({
  chart: { flexGrow: 1, flexDirection: "row", alignItems: "center", gap: 16 },
  disc: { width: SIZE, height: SIZE, alignItems: "center", justifyContent: "center" },
  turned: { position: "absolute", width: SIZE, height: SIZE },
  // Hides the left half. The coloured half disc is turned, and only the part that reaches the right
  // half is visible.
  rightHalf: { position: "absolute", left: HALF, width: HALF, height: SIZE, overflow: "hidden" },
  swept: { position: "absolute", left: -HALF, width: SIZE, height: SIZE },
  leftHalf: {
    width: HALF,
    height: SIZE,
    borderTopLeftRadius: HALF,
    borderBottomLeftRadius: HALF,
  },
  hole: {
    width: 86,
    height: 86,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 43,
  },
  legend: { flex: 1, gap: 10 },
  row: { gap: 2 },
  // If an amount doesn't fit beside its name, it wraps below it.
  rowWide: { flexDirection: "row", flexWrap: "wrap", alignItems: "center", columnGap: 8 },
  name: { flexDirection: "row", alignItems: "center", gap: 8, flexShrink: 1, flexGrow: 1 },
  method: { flexShrink: 1 },
  dot: { width: 10, height: 10, borderRadius: 5 },
  below: { paddingLeft: 18 },
  atEnd: { marginLeft: "auto" },
});
