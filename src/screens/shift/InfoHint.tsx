import { StyleSheet, View } from "react-native";
import { AppText } from "../../ui/AppText";
import { Info } from "../../ui/icons";
import { colors } from "../../ui/theme";

/** A hint that needs no action. */
export function InfoHint({ text }: { text: string }) {
  return (
    <View style={styles.note}>
      <Info size={18} color={colors.muted} />
      <AppText size={13} color={colors.muted} style={styles.text}>
        {text}
      </AppText>
    </View>
  );
}

const styles = StyleSheet.create({
  note: { flexDirection: "row", gap: 8, paddingHorizontal: 4 },
  text: { flex: 1, lineHeight: 18 },
});
