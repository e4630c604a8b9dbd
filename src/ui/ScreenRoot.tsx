import type { ReactNode } from "react";
import { type StyleProp, StyleSheet, View, type ViewStyle } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { useIsWide } from "./theme";

/** The container of the screens that lead up to the sign-in. */
export function ScreenRoot({
  children,
  style,
}: {
  children?: ReactNode;
  style?: StyleProp<ViewStyle>;
}) {
  const { top } = useSafeAreaInsets();
  const wide = useIsWide();
  return (
    <View style={[styles.root, wide && styles.rootWide, style, { paddingTop: top }]}>
      {wide ? <View style={styles.column}>{children}</View> : children}
    </View>
  );
}

const styles = StyleSheet.create({
  root: { flex: 1 },
  rootWide: { paddingHorizontal: 24 },
  column: { flex: 1, width: "100%", maxWidth: 960, alignSelf: "center" },
});
