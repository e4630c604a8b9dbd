import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { AppText } from "./AppText";
import type { Icon } from "./icons";
import { colors } from "./theme";

type EmptyStateProps = {
  icon: Icon;
  title: string;
  text?: string;
  /** What the user can do about it, for example a button. */
  action?: ReactNode;
  /** Larger text, for displays that are read from a distance. */
  isLarge?: boolean;
};

/** Shown in place of an empty list: says what is missing, and what to do about it. */
export function EmptyState({ icon: Sign, title, text, action, isLarge }: EmptyStateProps) {
  return (
    <View style={styles.state}>
      <Sign size={isLarge ? 96 : 44} color={colors.faint} />
      <AppText
        weight={isLarge ? "bold" : "semibold"}
        size={isLarge ? 42 : 17}
        color={isLarge ? colors.text : colors.muted}
        style={isLarge ? styles.largeWords : styles.words}
      >
        {title}
      </AppText>
      {text ? (
        <AppText
          size={isLarge ? 28 : 15}
          color={colors.muted}
          style={isLarge ? styles.largeWords : styles.words}
        >
          {text}
        </AppText>
      ) : null}
      {action}
    </View>
  );
}

const styles = StyleSheet.create({
  state: { flexGrow: 1, alignItems: "center", justifyContent: "center", gap: 12, padding: 24 },
  largeWords: { textAlign: "center" },
  words: { maxWidth: 420, lineHeight: 22, textAlign: "center" },
});
