import { Children, type ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { useIsCramped } from "./AboveKeyboard";
import { AppText } from "./AppText";
import { FittedMoney, MoneyText } from "./Money";
import { colors, rp, useHasPaper, useIsWide } from "./theme";

type FootProps = {
  /** The sum that counts on this screen. */
  label?: string;
  /** A text stands as it is. */
  amount?: number | string;
  /** A line about the sum, whose place is kept free while it is empty. */
  note?: string;
  /** Rows of buttons, the next step last. */
  children?: ReactNode;
};

/** The navy end of a screen or its paper, at the same place on all: the sum, and below it the next step. */
export function Foot({ label, amount, note, children }: FootProps) {
  const wide = useIsWide();
  // Where both fit, the buttons stand beside the sum. On a phone on its side there is no height to spare.
  const isLine = !useHasPaper() && amount !== undefined;
  if (useIsCramped()) return null;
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

/** Two rows of a foot, which stand beside each other where both fit. */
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

/** The foot of a screen without a paper, from edge to edge. On phones only the next step stands there. */
export function WideFoot({ children, action }: { children?: ReactNode; action: ReactNode }) {
  const wide = useIsWide();
  const isCramped = useIsCramped();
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
    // In line with the figures above.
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
