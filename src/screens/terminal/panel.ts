import type { ViewStyle } from "react-native";
import { colors, radius } from "../../ui/theme";

/** The card that holds what there is to do on a screen. */
export const panel: ViewStyle = {
  marginTop: 20,
  padding: 20,
  borderRadius: radius.xl,
  backgroundColor: colors.card,
};
