import { StyleSheet, TouchableOpacity, View } from "react-native";
import { AppText } from "./AppText";
import { colors, radius } from "./theme";

type GridOption = {
  value: string;
  label: string;
  /** A short text in smaller letters after the label. */
  note?: string;
  /** A second line below the label. */
  detail?: string;
};

type ChoiceGridProps = {
  options: readonly GridOption[];
  /** The value of the chosen option; empty while none is chosen. */
  value: string;
  perRow: number;
  onChange: (value: string) => void;
};

/** A grid of choices of equal width, such as tables or times. One of them can be chosen. */
export function ChoiceGrid({ options, value, perRow, onChange }: ChoiceGridProps) {
  const width = `${100 / perRow}%` as const;
  return (
    <View accessibilityRole="radiogroup" style={styles.grid}>
      {options.map((option) => {
        const isChosen = option.value === value;
        return (
          <View key={option.value} style={[styles.place, { width }]}>
            <TouchableOpacity
              accessibilityRole="radio"
              aria-checked={isChosen}
              activeOpacity={0.8}
              onPress={() => onChange(option.value)}
              style={[styles.cell, option.detail && styles.tall, isChosen && styles.chosen]}
            >
              <AppText
                weight="semibold"
                size={15}
                color={isChosen ? colors.white : colors.navy}
                numberOfLines={1}
              >
                {option.label}
                {option.note ? (
                  <AppText size={13} color={isChosen ? colors.navyTint : colors.muted}>
                    {` ${option.note}`}
                  </AppText>
                ) : null}
              </AppText>
              {option.detail ? (
                <AppText
                  size={13}
                  color={isChosen ? colors.navyTint : colors.muted}
                  numberOfLines={1}
                >
                  {option.detail}
                </AppText>
              ) : null}
            </TouchableOpacity>
          </View>
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  grid: { flexDirection: "row", flexWrap: "wrap", margin: -4 },
  place: { padding: 4 },
  cell: {
    alignItems: "center",
    justifyContent: "center",
    height: 48,
    paddingHorizontal: 6,
    borderRadius: radius.lg,
    borderWidth: 1,
    borderColor: colors.stroke,
    backgroundColor: colors.card,
  },
  tall: { height: 52 },
  chosen: { borderColor: colors.navy, backgroundColor: colors.navy },
});
