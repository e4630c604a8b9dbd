import { StyleSheet, View } from "react-native";
import { Check } from "./icons";
import { colors, useIsWide } from "./theme";

/**
 * The check mark in the corner of a chosen card. It is smaller on phones, where the card's text may
 * need the full width.
 */
export function ChosenMark() {
  const wide = useIsWide();
  return (
    <View style={[styles.mark, wide && styles.wide]}>
      <Check size={wide ? 14 : 11} color={colors.white} />
    </View>
  );
}

const styles = StyleSheet.create({
  mark: {
    position: "absolute",
    top: 3,
    right: 3,
    width: 17,
    height: 17,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 11,
    backgroundColor: colors.navy,
  },
  wide: { top: 8, right: 8, width: 22, height: 22 },
});
