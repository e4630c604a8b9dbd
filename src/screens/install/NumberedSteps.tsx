/*
 * Lists short instructions in a panel, each behind a round badge with its number. The badge is
 * exported on its own, so that other guides can number their steps in the same look.
 */
import { StyleSheet, View } from "react-native";
import { AppText } from "../../ui/AppText";
import { colors, radius } from "../../ui/theme";
import { setupPanelStyle } from "../terminal/setupPanelStyle";

/**
 * Each text is also its React key, so two steps must not read the same. Numbers come from the
 * position: index 0 shows 1.
 */
export function NumberedSteps({ steps }: { steps: string[] }) {
  return (
    <View style={[setupPanelStyle, styles.steps]}>
      {steps.map((step, index) => (
        <View key={step} style={styles.step}>
          <StepNumber number={index + 1} />
          <AppText size={15} style={styles.text}>
            {step}
          </AppText>
        </View>
      ))}
    </View>
  );
}

export function StepNumber({ number }: { number: number }) {
  return (
    <View style={styles.badge}>
      <AppText weight="bold" size={14} color={colors.navy}>
        {number}
      </AppText>
    </View>
  );
}

const styles = StyleSheet.create({
  steps: { gap: 14 },
  step: { flexDirection: "row", alignItems: "center", gap: 12 },
  badge: {
    width: 28,
    height: 28,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: radius.pill,
    backgroundColor: colors.paleBlue,
  },
  text: { flex: 1, lineHeight: 22 },
});
