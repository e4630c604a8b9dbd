import type { ReactNode } from "react";
import { type StyleProp, StyleSheet, View, type ViewStyle } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { colors, useIsWide } from "./theme";

/** The frame of a screen without a `ScreenHeader`, such as the sign-in. */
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
    <View style={styles.root}>
      {/* A dark background for the status bar, because its signs are white. */}
      <View style={[styles.statusBar, { height: top }]} />
      <View style={[styles.root, wide && styles.rootWide, style]}>
        {wide ? <View style={styles.column}>{children}</View> : children}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  root: { flex: 1 },
  statusBar: { backgroundColor: colors.navy },
  rootWide: { paddingHorizontal: 24 },
  column: { flex: 1, width: "100%", maxWidth: 960, alignSelf: "center" },
});
