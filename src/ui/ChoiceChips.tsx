import { StyleSheet, TouchableOpacity, View } from "react-native";
import { AppText } from "./AppText";
import { colors, radius } from "./theme";

type ChoiceProps<Choice extends string> = {
  choices: readonly Choice[];
  labelOf: (choice: Choice) => string;
  chosen: Choice;
  onChoose: (choice: Choice) => void;
};

/** A few choices in sight at once, of which one holds. */
export function ChoiceChips<Choice extends string>(props: ChoiceProps<Choice>) {
  return <Choices {...props} look={chips} />;
}

/** Two to five choices that share one surface. */
export function Segments<Choice extends string>(props: ChoiceProps<Choice>) {
  return <Choices {...props} look={segments} />;
}

function Choices<Choice extends string>({
  choices,
  labelOf,
  chosen,
  onChoose,
  look,
}: ChoiceProps<Choice> & { look: typeof chips | typeof segments }) {
  return (
    <View accessibilityRole="radiogroup" style={look.group}>
      {choices.map((choice) => {
        const isChosen = choice === chosen;
        return (
          <TouchableOpacity
            key={choice}
            accessibilityRole="radio"
            aria-checked={isChosen}
            activeOpacity={0.8}
            onPress={() => onChoose(choice)}
            style={[look.choice, isChosen && look.chosen]}
          >
            <AppText weight="semibold" size={15} color={isChosen ? colors.white : colors.navy}>
              {labelOf(choice)}
            </AppText>
          </TouchableOpacity>
        );
      })}
    </View>
  );
}

const chips = StyleSheet.create({
  group: { flexDirection: "row", flexWrap: "wrap", gap: 8 },
  choice: {
    minWidth: 44,
    height: 44,
    paddingHorizontal: 16,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: radius.pill,
  },
  chosen: { backgroundColor: colors.navy },
});

const segments = StyleSheet.create({
  group: { flexDirection: "row", borderRadius: radius.lg, backgroundColor: colors.bg },
  choice: {
    flex: 1,
    height: 48,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: radius.lg,
  },
  chosen: { backgroundColor: colors.navy },
});
