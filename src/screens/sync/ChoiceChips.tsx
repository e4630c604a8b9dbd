import { StyleSheet, TouchableOpacity, View } from "react-native";
import { AppText } from "../../ui/AppText";
import { colors, radius } from "../../ui/theme";

type ChoiceChipsProps<Choice extends string> = {
  choices: readonly Choice[];
  labelOf: (choice: Choice) => string;
  chosen: Choice;
  onChoose: (choice: Choice) => void;
};

/** A few choices in sight at once, of which one holds. */
export function ChoiceChips<Choice extends string>(props: ChoiceChipsProps<Choice>) {
  const { choices, labelOf, chosen, onChoose } = props;
  return (
    <View accessibilityRole="radiogroup" style={styles.chips}>
      {choices.map((choice) => {
        const isChosen = choice === chosen;
        return (
          <TouchableOpacity
            key={choice}
            accessibilityRole="radio"
            aria-checked={isChosen}
            activeOpacity={0.8}
            onPress={() => onChoose(choice)}
            style={[styles.chip, isChosen && styles.chosen]}
          >
            <AppText weight="semibold" color={isChosen ? colors.white : colors.muted}>
              {labelOf(choice)}
            </AppText>
          </TouchableOpacity>
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  chips: { flexDirection: "row", flexWrap: "wrap", gap: 8 },
  chip: {
    minWidth: 44,
    height: 44,
    paddingHorizontal: 16,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: radius.pill,
    borderWidth: 1,
    borderColor: colors.line,
    backgroundColor: colors.card,
  },
  chosen: { borderColor: colors.navy, backgroundColor: colors.navy },
});
