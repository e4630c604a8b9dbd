import { StyleSheet, View } from "react-native";
import { AppText } from "../../ui/AppText";
import { colors } from "../../ui/theme";

/** A chart without anything to draw is as high as one that has. */
export function ChartEmpty({ text }: { text: string }) {
  return (
    <View style={styles.place}>
      <AppText color={colors.muted}>{text}</AppText>
    </View>
  );
}

const styles = StyleSheet.create({
  place: { height: 148, alignItems: "center", justifyContent: "center" },
});
