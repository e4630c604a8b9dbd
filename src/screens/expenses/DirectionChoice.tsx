/*
 * Draws one radio button for each cash direction, side by side, and reports a tap through
 * `onChoose`. It keeps no choice of its own: the caller must pass the new direction back as
 * `chosen` before the marking moves.
 */
import { StyleSheet, TouchableOpacity, View } from "react-native";
import { CASH_DIRECTIONS, type CashDirection } from "../../shop/expenses/expenseEntries";
import { AppText } from "../../ui/AppText";
import { Minus, Plus } from "../../ui/icons";
import { colors, radius, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

/**
 * Looked up by the direction itself, so each value in `CASH_DIRECTIONS` needs an entry here. `ink`
 * and `ground` are used only for the chosen button; the other one stays grey.
 */
const LOOKS = {
  Keluar: { key: "petty.out", icon: Minus, ink: colors.red, ground: colors.paleRed },
  Masuk: { key: "petty.in", icon: Plus, ink: colors.greenDark, ground: colors.paleGreen },
} as const;

type DirectionChoiceProps = { chosen: CashDirection; onChoose: (direction: CashDirection) => void };

/** Lets the user choose whether cash is taken out of the drawer or put into it. */
export function DirectionChoice({ chosen, onChoose }: DirectionChoiceProps) {
  const { t } = useLang();
  const wide = useIsWide();
  return (
    <View accessibilityRole="radiogroup" style={styles.row}>
      {CASH_DIRECTIONS.map((direction) => {
        // Renamed to `Sign` because JSX takes a tag in lower case for a built-in element, not for
        // a variable.
        const { key, icon: Sign, ink, ground } = LOOKS[direction];
        const isChosen = direction === chosen;
        return (
          <TouchableOpacity
            key={direction}
            accessibilityRole="radio"
            aria-checked={isChosen}
            activeOpacity={0.8}
            onPress={() => onChoose(direction)}
            style={[
              styles.choice,
              { height: wide ? 72 : 56 },
              isChosen && { borderWidth: 2, borderColor: ink, backgroundColor: ground },
            ]}
          >
            <Sign size={22} color={isChosen ? ink : colors.muted} />
            <AppText
              weight={isChosen ? "bold" : "medium"}
              size={17}
              color={isChosen ? colors.text : colors.muted}
            >
              {t(key)}
            </AppText>
          </TouchableOpacity>
        );
      })}
    </View>
  );
}

/**
 * The thicker border of the chosen button doesn't move its neighbour, because the height is fixed
 * and `flex: 1` shares the width equally.
 */
const styles = StyleSheet.create({
  row: { flexDirection: "row", gap: 8 },
  choice: {
    flex: 1,
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "center",
    gap: 10,
    borderRadius: radius.lg,
    borderWidth: 1,
    borderColor: colors.stroke,
    backgroundColor: colors.card,
  },
});
