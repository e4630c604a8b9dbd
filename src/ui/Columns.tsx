import type { ReactNode } from "react";
import { ScrollView, type StyleProp, StyleSheet, View, type ViewStyle } from "react-native";
import { Paper } from "./Paper";
import { useHasPaper, useIsWide } from "./theme";

type ColumnsProps = {
  /** The white column at a tablet's right edge. Where it has no room, it stands among the rest. */
  paper: ReactNode;
  foot?: ReactNode;
  children: ReactNode;
};

/** The work of a screen, and its foot: below the paper, or below all where there is none. */
export function Columns({ paper, foot, children }: ColumnsProps) {
  const hasPaper = useHasPaper();
  return (
    <View style={[styles.body, hasPaper && styles.columns]}>
      {children}
      {hasPaper ? <Paper foot={foot}>{paper}</Paper> : foot}
    </View>
  );
}

type ScrollColumnProps = { children: ReactNode; style?: StyleProp<ViewStyle> };

/** All that scrolls beside the paper or above the foot. `style`: of its content. */
export function ScrollColumn({ children, style }: ScrollColumnProps) {
  const wide = useIsWide();
  return (
    <ScrollView
      keyboardShouldPersistTaps="handled"
      contentContainerStyle={[styles.content, wide && styles.wide, style]}
    >
      {children}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  body: { flex: 1 },
  columns: { flexDirection: "row" },
  content: { flexGrow: 1, gap: 12, padding: 12 },
  wide: { padding: 16 },
});
