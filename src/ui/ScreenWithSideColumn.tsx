import type { ReactNode } from "react";
import { type StyleProp, StyleSheet, View, type ViewStyle } from "react-native";
import { SideColumn } from "./SideColumn";
import { ScrollView } from "./scrolling";
import { useHasSideColumn, useIsWide } from "./theme";

type ScreenWithSideColumnProps = {
  /**
   * The content of the side column. It is only shown if `useHasSideColumn` is true. On narrower
   * screens it is left out, so show the same content among `children` there.
   */
  paper: ReactNode;
  foot?: ReactNode;
  children: ReactNode;
};

/**
 * The layout of a screen with a side column at the right. `foot` is shown below the side column, or
 * below `children` if the screen is too narrow for a side column.
 */
export function ScreenWithSideColumn({ paper, foot, children }: ScreenWithSideColumnProps) {
  const hasSideColumn = useHasSideColumn();
  return (
    <View style={[styles.body, hasSideColumn && styles.columns]}>
      {children}
      {hasSideColumn ? <SideColumn foot={foot}>{paper}</SideColumn> : foot}
    </View>
  );
}

type ScrollColumnProps = { children: ReactNode; style?: StyleProp<ViewStyle> };

/**
 * Scrolls the content beside the side column or above the foot. `style` applies to the scrolled
 * content.
 */
export function ScrollColumn({ children, style }: ScrollColumnProps) {
  const wide = useIsWide();
  return (
    <ScrollView contentContainerStyle={[styles.content, wide && styles.wide, style]}>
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
