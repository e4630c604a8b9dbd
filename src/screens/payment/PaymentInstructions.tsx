import { View } from "react-native";
import { AppText } from "../../ui/AppText";
import { colors } from "../../ui/theme";

/**
 * Shows instructions with each step on its own line. In `text`, the steps are separated by " · ".
 */
export function PaymentInstructions({ text }: { text: string }) {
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
