import { StyleSheet, View } from "react-native";
import { Check } from "./icons";
import { colors } from "./theme";

/** In the corner of a large card that is chosen. */
export function ChosenMark() {
  return (
    <View style={styles.mark}>
      <Check size={14} color={colors.white} />
    </View>
  );
}

const styles = StyleSheet.create({
  mark: {
    position: "absolute",
    top: 8,
    right: 8,
    width: 22,
    height: 22,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 11,
    backgroundColor: colors.navy,
  },
});
