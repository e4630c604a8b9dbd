import { StyleSheet, View } from "react-native";
import { AppText } from "../../ui/AppText";
import { colors, useIsWide } from "../../ui/theme";

/**
 * The heading of a setup page. `title`: leave it out if the page's header says the same. `lead`:
 * what the user should do.
 */
export function SetupTitle({ title, lead }: { title?: string; lead: string }) {
  const wide = useIsWide();
  return (
    <View>
      {title ? (
        <AppText
          accessibilityRole="header"
          weight="bold"
          size={wide ? 30 : 26}
          style={styles.centred}
        >
          {title}
        </AppText>
      ) : null}
      <AppText size={wide ? 17 : 15} color={colors.muted} style={[styles.centred, styles.lead]}>
        {lead}
      </AppText>
    </View>
  );
}

const styles = StyleSheet.create({
  centred: { textAlign: "center" },
  lead: { marginTop: 8, lineHeight: 24 },
});
