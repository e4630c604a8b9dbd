import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { AppText } from "./AppText";
import type { Icon } from "./icons";
import { colors } from "./theme";

type EmptyStateProps = {
  icon: Icon;
  title: string;
  text?: string;
  /** The way on. */
  action?: ReactNode;
};

/** In place of a list without entries: what is missing, and what to do about it. */
export function EmptyState({ icon: Sign, title, text, action }: EmptyStateProps) {
  return (
    <View style={styles.state}>
      <Sign size={44} color={colors.faint} />
      <AppText weight="semibold" size={17} color={colors.muted} style={styles.words}>
        {title}
      </AppText>
      {text ? (
        <AppText size={15} color={colors.muted} style={styles.words}>
          {text}
        </AppText>
      ) : null}
      {action}
    </View>
  );
}

const styles = StyleSheet.create({
  state: { flexGrow: 1, alignItems: "center", justifyContent: "center", gap: 12, padding: 24 },
  words: { maxWidth: 420, lineHeight: 22, textAlign: "center" },
});
