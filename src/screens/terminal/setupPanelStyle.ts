import type { ViewStyle } from "react-native";
import { colors, radius } from "../../ui/theme";

/** The style of the white cards on the screens that set up a device. */
export const setupPanelStyle: ViewStyle = {
  marginTop: 20,
  padding: 20,
  borderRadius: radius.xl,
  backgroundColor: colors.card,
};
