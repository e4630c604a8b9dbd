/*
 * Lays out one found printer as a row, with its name and detail on the left and the button for its
 * action on the right.
 */
import { StyleSheet, View } from "react-native";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { colors } from "../../ui/theme";

type FoundPrinterRowProps = {
  name: string;
  detail: string;
  /**
   * The title is the button's visible text and also begins its accessibility label. With the title
   * "Pair" and a printer named "P1" the label is "Pair P1", which tells the equal buttons of
   * several rows apart.
   */
  action: { title: string; onPress: () => void };
};

/** A printer that was found, with a button that uses or pairs it. */
export function FoundPrinterRow({ name, detail, action }: FoundPrinterRowProps) {
  return (
    <View style={styles.row}>
      <View style={styles.words}>
        <AppText weight="semibold" size={15}>
          {name}
        </AppText>
        <AppText size={13} color={colors.muted}>
          {detail}
        </AppText>
      </View>
      <AppButton
        size="sm"
        variant="secondary"
        fullWidth={false}
        accessibilityLabel={`${action.title} ${name}`}
        {...action}
        style={styles.button}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    paddingTop: 8,
    borderTopWidth: 1,
    borderColor: colors.line,
  },
  words: { flex: 1 },
  button: { minWidth: 84, height: 44 },
});
