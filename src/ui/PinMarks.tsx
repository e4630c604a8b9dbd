import { StyleSheet, View } from "react-native";
import { AppText } from "./AppText";
import { colors, radius, useIsLowWindow, useIsWide } from "./theme";

type PinMarksProps = {
  /** How many digits have been typed. `length`: how many the PIN can have. */
  typed: number;
  length: number;
};

const listPositions = (length: number) => Array.from({ length }, (_, index) => index);

/**
 * Shows how much of a PIN is typed, as one box for each digit. The box of the next digit has a blue
 * border.
 */
export function PinBoxes({ typed, length }: PinMarksProps) {
  const wide = useIsWide();
  const isLow = useIsLowWindow();
  const height = wide && !isLow ? 56 : 44;
  return (
    <View accessible aria-label={`${typed}/${length}`} style={styles.boxes}>
      {listPositions(length).map((index) => (
        <View key={index} style={[styles.box, { height }, index === typed && styles.next]}>
          {index < typed ? (
            <View style={[styles.dot, styles.filled]} />
          ) : (
            <AppText color={colors.muted}>-</AppText>
          )}
        </View>
      ))}
    </View>
  );
}

/** Shows how much of a PIN is typed, as a row of dots. Used in dialogs. */
export function PinDots({ typed, length }: PinMarksProps) {
  return (
    <View accessible aria-label={`${typed}/${length}`} style={styles.dots}>
      {listPositions(length).map((index) => (
        <View key={index} style={[styles.dot, index < typed && styles.filled]} />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  boxes: { flexDirection: "row", gap: 8 },
  box: {
    flex: 1,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: radius.lg,
    borderWidth: 1,
    borderColor: colors.stroke,
    backgroundColor: colors.card,
  },
  next: { borderWidth: 2, borderColor: colors.blue },
  dots: { flexDirection: "row", justifyContent: "center", gap: 16 },
  dot: { width: 16, height: 16, borderRadius: 8, borderWidth: 2, borderColor: colors.faint },
  filled: { borderColor: colors.navy, backgroundColor: colors.navy },
});
