import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { AppText } from "./AppText";
import { Check, CircleAlert } from "./icons";
import { colors } from "./theme";

/** The result of an action: "good" if it succeeded, "bad" if it failed. */
export type ActionMessage = { tone: "good" | "bad"; text: string };

type MessageLineProps = {
  message: ActionMessage | null;
  /** Shown while there is no message. */
  children?: ReactNode;
};

/**
 * Shows the result of the last action. Even without a message it is as high as two lines, so that
 * the buttons below don't move when a message appears.
 */
export function MessageLine({ message, children }: MessageLineProps) {
  const isGood = message?.tone === "good";
  const Sign = isGood ? Check : CircleAlert;
  return (
    <View accessibilityLiveRegion="polite" style={styles.line}>
      {message ? (
        <>
          <Sign size={18} color={isGood ? colors.greenDark : colors.red} />
          <AppText
            weight="semibold"
            color={isGood ? colors.greenDark : colors.text}
            style={styles.text}
          >
            {message.text}
          </AppText>
        </>
      ) : (
        children
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  line: { flexDirection: "row", alignItems: "center", gap: 6, minHeight: 34 },
  text: { flex: 1, lineHeight: 17 },
});
