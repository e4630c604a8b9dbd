import { Children, type ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { useIsWide } from "./theme";

/** Shows cards side by side with equal widths on tablets, and one below the other on phones. */
export function SideBySide({ children }: { children: ReactNode }) {
  const wide = useIsWide();
  return (
    <View style={wide ? styles.row : styles.column}>
      {Children.toArray(children).map((child, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the cards keep their places
        <View key={index} style={wide ? styles.half : null}>
          {child}
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: "row", gap: 12 },
  column: { gap: 8 },
  half: { flex: 1 },
});
