import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { TornEdge } from "./TornEdge";
import { colors, useIsWide } from "./theme";

/**
 * The white paper on which a receipt is shown. Its upper and lower edges look torn, except on
 * phones, where the paper is as wide as the screen.
 */
export function ReceiptPaper({ children }: { children: ReactNode }) {
  const wide = useIsWide();
  if (!wide) return <View style={[styles.content, styles.narrow]}>{children}</View>;
  return (
    <View style={styles.paper}>
      <TornEdge color={colors.card} />
      <View style={styles.content}>{children}</View>
      <TornEdge isLower color={colors.card} />
    </View>
  );
}

const styles = StyleSheet.create({
  paper: { width: 440, maxWidth: "100%", alignSelf: "center" },
  content: { paddingVertical: 16, paddingHorizontal: 28, backgroundColor: colors.card },
  narrow: { paddingHorizontal: 20 },
});
