import type { ReactNode } from "react";
import { type StyleProp, StyleSheet, View, type ViewStyle } from "react-native";
import { AppText } from "./AppText";
import { colors, radius } from "./theme";

type PanelProps = {
  title?: string;
  /** Makes the title smaller, for a screen with several cards. */
  isSmall?: boolean;
  /** Shown at the right of the title. */
  right?: ReactNode;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
};

/** A white card with a title and the content that belongs to it. */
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
  // The negative margin keeps the title row low, because a link is higher than the title.
  right: { marginVertical: -12 },
});
