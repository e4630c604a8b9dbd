import { Children, type ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { useIsHeightCramped } from "./AboveKeyboard";
import { AppText } from "./AppText";
import { FittedMoney, MoneyText } from "./Money";
import { colors, rp, useHasSideColumn, useIsWide } from "./theme";

type FootProps = {
  /** The name of the total, shown before `amount`. */
  label?: string;
  /** A number is shown as money, a text as it is. Without an amount, only the buttons are shown. */
  amount?: number | string;
  /**
   * A line below the total. Pass an empty text to keep its space free, so that nothing moves when a
   * text appears later.
   */
  note?: string;
  /** Rows of buttons; the next step comes last. */
  children?: ReactNode;
};

/**
 * The navy bar at the bottom of a screen or of its side column: the total, and the buttons for the
 * next step. It is hidden while the system keyboard leaves little height.
 */
export function Foot({ label, amount, note, children }: FootProps) {
  const wide = useIsWide();
  // Shows the total and the buttons side by side if both fit. This saves height on a phone in
  // landscape.
  const isLine = !useHasSideColumn() && amount !== undefined;
  if (useIsHeightCramped()) return null;
  return (
    <View style={[styles.foot, isLine && styles.line]}>
      {amount === undefined ? null : (
        <View style={isLine && styles.figures}>
          <View style={styles.sum}>
            <AppText
              weight="semibold"
              size={wide ? 18 : 16}
              color={colors.white}
              style={styles.label}
            >
              {label}
            </AppText>
            <MoneyText
              text={typeof amount === "number" ? rp(amount) : amount}
              weight="bold"
              size={34}
              allowFontScaling={false}
              color={colors.white}
              style={styles.amount}
            />
          </View>
          {note === undefined ? null : (
            <FittedMoney
              text={note}
              weight="semibold"
              size={wide ? 18 : 17}
              color={colors.white}
              style={styles.note}
            />
          )}
        </View>
      )}
      {isLine ? <View style={styles.buttons}>{children}</View> : children}
    </View>
  );
}

/** Two rows of a foot. They are shown side by side if there is room for both. */
export function FootPair({ children }: { children: ReactNode }) {
  return (
    <View style={styles.pair}>
      {Children.toArray(children).map((child, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the rows keep their places
        <View key={index} style={styles.half}>
          {child}
        </View>
      ))}
    </View>
  );
}

/**
 * The foot of a screen without a side column. `action` is the button for the next step. `children`
 * are shown beside it, but not on phones.
 */
export function FullWidthFoot({ children, action }: { children?: ReactNode; action: ReactNode }) {
  const wide = useIsWide();
  const isCramped = useIsHeightCramped();
  if (!wide) return <Foot>{action}</Foot>;
  if (isCramped) return null;
  return (
    <View style={styles.wideFoot}>
      <View style={styles.words}>{children}</View>
      <View style={styles.action}>{action}</View>
    </View>
  );
}

const styles = StyleSheet.create({
  foot: {
    gap: 8,
    paddingTop: 8,
    paddingHorizontal: 12,
    paddingBottom: 12,
    backgroundColor: colors.navy,
  },
  line: { flexDirection: "row", flexWrap: "wrap", alignItems: "center", columnGap: 16 },
  figures: { flexGrow: 1, flexShrink: 1 },
  buttons: { flexGrow: 1, flexShrink: 1, flexBasis: 336, gap: 8 },
  pair: { flexDirection: "row", flexWrap: "wrap", alignItems: "center", gap: 8 },
  half: { flexGrow: 1, flexShrink: 1, flexBasis: 240 },
  sum: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-between",
    gap: 12,
    minHeight: 40,
    // Aligns the amount with those above the foot.
    paddingLeft: 4,
    paddingRight: 8,
  },
  label: { flexShrink: 1, lineHeight: 20 },
  amount: { lineHeight: 40 },
  note: {
    alignItems: "flex-start",
    justifyContent: "center",
    height: 26,
    marginTop: 2,
    marginHorizontal: 4,
  },
  wideFoot: {
    flexDirection: "row",
    alignItems: "center",
    gap: 16,
    height: 84,
    paddingLeft: 16,
    paddingRight: 12,
    backgroundColor: colors.navy,
  },
  words: { flex: 1 },
  action: { width: 375 },
});
