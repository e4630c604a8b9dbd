import { Children, type ReactNode } from "react";
import { StyleSheet, TouchableOpacity, View } from "react-native";
import { AppText } from "./AppText";
import { ChevronRight, type Icon } from "./icons";
import { Panel } from "./Panel";
import { colors } from "./theme";
import { withoutArrow } from "./withoutArrow";

type LinkRowProps = {
  title: string;
  detail?: string;
  value?: string;
  icon?: Icon;
  /** Shown at the end of the row, in place of the arrow. */
  right?: ReactNode;
  /** Without it, the row can't be pressed. */
  onPress?: () => void;
};

/** A row that opens something when it is pressed. Several rows are put into a `LinkPanel`. */
export function LinkRow({ title, detail, value, icon: Sign, right, onPress }: LinkRowProps) {
  const content = (
    <>
      {Sign ? <Sign size={24} color={colors.navy} /> : null}
      <View style={styles.words}>
        <AppText weight="semibold" size={16} color={onPress || right ? colors.navy : colors.muted}>
          {withoutArrow(title)}
        </AppText>
        {detail ? (
          <AppText size={13} color={colors.muted}>
            {detail}
          </AppText>
        ) : null}
      </View>
      {value ? (
        <AppText weight="semibold" size={15} color={colors.muted}>
          {value}
        </AppText>
      ) : null}
      {right ?? (onPress ? <ChevronRight size={20} color={colors.navy} /> : null)}
    </>
  );
  // The row isn't a disabled button here, because that would also disable the controls in `right`.
  if (!onPress) return <View style={styles.row}>{content}</View>;
  return (
    <TouchableOpacity accessibilityRole="button" onPress={onPress} style={styles.row}>
      {content}
    </TouchableOpacity>
  );
}

/** A card with several `LinkRow`s, with lines between them. */
export function LinkPanel({ children }: { children: ReactNode }) {
  return (
    <Panel style={styles.panel}>
      {Children.toArray(children).map((row, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the rows of a panel keep their places.
        <View key={index} style={index > 0 && styles.line}>
          {row}
        </View>
      ))}
    </Panel>
  );
}

const styles = StyleSheet.create({
  panel: { gap: 0, paddingVertical: 0 },
  line: {
    marginHorizontal: -16,
    paddingHorizontal: 16,
    borderTopWidth: 1,
    borderColor: colors.line,
  },
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    minHeight: 52,
    paddingVertical: 6,
  },
  words: { flex: 1 },
});
