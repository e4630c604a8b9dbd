import type { ReactNode } from "react";
import { type StyleProp, StyleSheet, View, type ViewStyle } from "react-native";
import { AppText } from "./AppText";
import { colors, radius } from "./theme";

type PanelProps = {
  title?: string;
  /** For one of several on a screen that are looked at together. */
  isSmall?: boolean;
  /** Stands beside the title. */
  right?: ReactNode;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
};

/** A white card with one subject. */
export function Panel({ title, isSmall, right, style, children }: PanelProps) {
  return (
    <View style={[styles.panel, style]}>
      {title ? (
        <View style={styles.head}>
          <AppText
            accessibilityRole="header"
            weight="bold"
            size={isSmall ? 15 : 18}
            style={styles.title}
          >
            {title}
          </AppText>
          {right ? <View style={styles.right}>{right}</View> : null}
        </View>
      ) : null}
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  panel: {
    gap: 10,
    padding: 16,
    borderRadius: radius.xl,
    borderWidth: 1,
    borderColor: colors.line,
    backgroundColor: colors.card,
  },
  head: { flexDirection: "row", alignItems: "center", gap: 12 },
  title: { flex: 1, lineHeight: 22 },
  // A link is taller than the words beside it.
  right: { marginVertical: -12 },
});
