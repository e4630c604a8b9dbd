import type { StyleProp, TextStyle } from "react-native";
import { buildSettings } from "../../platform/buildSettings";
import { AppText } from "../../ui/AppText";
import { colors } from "../../ui/theme";

type SupportLineProps = { text: string; color?: string; style?: StyleProp<TextStyle> };

/**
 * A help text with the support team's phone number. Shows nothing if the app was built without a
 * number.
 */
export function SupportLine({ text, color = colors.text, style }: SupportLineProps) {
  const { supportPhone } = buildSettings;
  if (!supportPhone) return null;
  return (
    <AppText size={15} color={color} style={style}>
      {`${text} `}
      <AppText weight="bold" size={15} color={color}>
        {supportPhone.replaceAll(" ", "\u00a0")}
      </AppText>
    </AppText>
  );
}
