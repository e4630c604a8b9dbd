import { StyleSheet, View } from "react-native";
import { AppText } from "../../ui/AppText";
import { colors } from "../../ui/theme";

/** Shown in place of a chart without data. It is as high as the chart. */
export function EmptyChart({ text }: { text: string }) {
  return (
    <View style={styles.place}>
      <AppText color={colors.muted}>{text}</AppText>
    </View>
  );
}

const styles = StyleSheet.create({
  place: { height: 148, alignItems: "center", justifyContent: "center" },
});
