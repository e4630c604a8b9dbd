import { StyleSheet, TouchableOpacity, View } from "react-native";
import { AppText } from "../../ui/AppText";
import { colors, radius } from "../../ui/theme";

type ChoiceRowProps = {
  label: string;
  choices: readonly { id: string; name: string }[];
  chosenId: string;
  onChoose: (id: string) => void;
  emptyText?: string;
};

/** A row of buttons of which the user chooses one. `emptyText` is shown if there are no choices. */
export function ChoiceRow({ label, choices, chosenId, onChoose, emptyText }: ChoiceRowProps) {
  return (
    <View accessibilityRole="radiogroup" accessibilityLabel={label}>
      <AppText size={15}>
        {label}
        <AppText color={colors.red}>*</AppText>
      </AppText>
      <View style={styles.chips}>
        {choices.map(({ id, name }) => (
          <TouchableOpacity
            key={id}
            accessibilityRole="radio"
            aria-checked={id === chosenId}
            activeOpacity={0.8}
            onPress={() => onChoose(id)}
            style={[styles.chip, id === chosenId && styles.chipChosen]}
          >
            <AppText
              weight="semibold"
              size={15}
              color={id === chosenId ? colors.white : colors.text}
            >
              {name}
            </AppText>
          </TouchableOpacity>
        ))}
      </View>
      {choices.length === 0 ? <AppText color={colors.muted}>{emptyText}</AppText> : null}
    </View>
  );
}

const styles = StyleSheet.create({
  chips: { flexDirection: "row", flexWrap: "wrap", gap: 10, marginTop: 10 },
  chip: {
    minHeight: 48,
    justifyContent: "center",
    paddingHorizontal: 18,
    borderRadius: radius.pill,
    borderWidth: 1.5,
    borderColor: colors.stroke,
    backgroundColor: colors.card,
  },
  chipChosen: { borderColor: colors.navy, backgroundColor: colors.navy },
});
