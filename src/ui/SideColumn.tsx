import type { ReactNode } from "react";
import { type StyleProp, StyleSheet, View, type ViewStyle } from "react-native";
import { ScrollView } from "./scrolling";
import { colors, SIDE_COLUMN_WIDTH } from "./theme";

type SideColumnProps = { children?: ReactNode; foot?: ReactNode; style?: StyleProp<ViewStyle> };

/**
 * The white side column at the right edge of a tablet, for example with the bill. Its content
 * scrolls, its foot doesn't.
 */
export function SideColumn({ children, foot, style }: SideColumnProps) {
  return (
    <View style={[styles.paper, style]}>
      <ScrollView style={styles.content} contentContainerStyle={styles.inner}>
        {children}
      </ScrollView>
      {foot}
    </View>
  );
}

const styles = StyleSheet.create({
  paper: {
    width: SIDE_COLUMN_WIDTH,
    backgroundColor: colors.card,
    borderLeftWidth: 1,
    borderColor: colors.line,
  },
  content: { flex: 1 },
  inner: { gap: 12, padding: 20, paddingTop: 16 },
});
