import { View } from "react-native";
import { AppText } from "../../ui/AppText";
import { colors } from "../../ui/theme";

/** What has to be done one after the other, each step in a line of its own. */
export function PaySteps({ text }: { text: string }) {
  return (
    <View>
      {text.split(" · ").map((step) => (
        <AppText key={step} color={colors.muted} style={{ lineHeight: 22 }}>
          {step}
        </AppText>
      ))}
    </View>
  );
}
