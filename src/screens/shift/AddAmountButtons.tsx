import { StyleSheet, TouchableOpacity, View } from "react-native";
import { AppText } from "../../ui/AppText";
import { colors, numGrouping, radius, useHasWideContent } from "../../ui/theme";

type AddAmountButtonsProps = {
  amounts: readonly number[];
  /** The card with exactly this amount is highlighted. */
  chosen: number;
  onAdd: (amount: number) => void;
};

/** Buttons that each add an amount to the typed one. */
export function AddAmountButtons({ amounts, chosen, onAdd }: AddAmountButtonsProps) {
  const hasWideContent = useHasWideContent();
  return (
    <View style={styles.cards}>
      {amounts.map((amount) => {
        const isChosen = amount === chosen;
        return (
          <TouchableOpacity
            key={amount}
            accessibilityRole="button"
            aria-selected={isChosen}
            onPress={() => onAdd(amount)}
            style={[styles.card, hasWideContent && styles.roomyCard, isChosen && styles.chosen]}
          >
            <AppText
              weight="bold"
              size={hasWideContent ? 24 : 17}
              color={isChosen ? colors.white : colors.navy}
              numberOfLines={1}
              adjustsFontSizeToFit
            >
              {`+${numGrouping(amount)}`}
            </AppText>
          </TouchableOpacity>
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  cards: { flexDirection: "row", flexWrap: "wrap", gap: 8 },
  card: {
    // Three cards in the first row, two in the second.
    flexGrow: 1,
    flexBasis: "30%",
    height: 56,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: radius.input,
    borderWidth: 1,
    borderColor: colors.stroke,
    backgroundColor: colors.card,
  },
  roomyCard: { flexBasis: 120, height: 88 },
  chosen: { borderColor: colors.navy, backgroundColor: colors.navy },
});
