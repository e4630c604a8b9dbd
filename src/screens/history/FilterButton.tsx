/*
 * Draws a button with a label and a down arrow that opens the choices of one filter. It only
 * displays what it is given: the caller decides on the label and on whether a value is chosen.
 */
import { StyleSheet, TouchableOpacity } from "react-native";
import { AppText } from "../../ui/AppText";
import { ChevronDown } from "../../ui/icons";
import { colors, radius, useIsWide } from "../../ui/theme";

type FilterButtonProps = { label: string; isChosen: boolean; onPress: () => void };

export function FilterButton({ label, isChosen, onPress }: FilterButtonProps) {
  const wide = useIsWide();
  // Text and arrow share this colour, which must contrast with the background: white on the navy
  // of a chosen filter, navy on the card colour otherwise.
  const ink = isChosen ? colors.white : colors.navy;
  // Later styles win: the wide style changes only sizes and the chosen style only colours, so the
  // two can be combined.
  return (
    <TouchableOpacity
      accessibilityRole="button"
      activeOpacity={0.8}
      onPress={onPress}
      style={[styles.button, wide && styles.wide, isChosen && styles.chosen]}
    >
      <AppText weight="semibold" size={wide ? 15 : 14} color={ink}>
        {label}
      </AppText>
      <ChevronDown size={wide ? 18 : 16} color={ink} />
    </TouchableOpacity>
  );
}

const styles = StyleSheet.create({
  button: {
    flexDirection: "row",
    alignItems: "center",
    gap: 2,
    height: 44,
    paddingHorizontal: 8,
    borderRadius: radius.lg,
    borderWidth: 1,
    borderColor: colors.stroke,
    backgroundColor: colors.card,
  },
  wide: { gap: 8, height: 48, paddingHorizontal: 14 },
  chosen: { borderColor: colors.navy, backgroundColor: colors.navy },
});
