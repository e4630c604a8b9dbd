import { StyleSheet, View } from "react-native";
import { AppText } from "../../ui/AppText";
import { Check, CircleAlert } from "../../ui/icons";
import { colors } from "../../ui/theme";

export type Message = { tone: "good" | "bad"; text: string };

/** What came of the last press. Its place is kept, so that no key moves under a finger. */
export function MessageLine({ message }: { message: Message | null }) {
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
            numberOfLines={2}
            style={styles.text}
          >
            {message.text}
          </AppText>
        </>
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  line: { flexDirection: "row", alignItems: "center", gap: 6, height: 34 },
  text: { flex: 1, lineHeight: 17 },
});
