import { Text, type TextProps } from "react-native";
import { colors, fonts } from "./theme";

export type AppTextProps = TextProps & {
  weight?: keyof typeof fonts;
  size?: number;
  color?: string;
};

/** Text in one of the app's own faces; `style` wins over the rest. */
export function AppText({
  weight = "regular",
  size = 14,
  color = colors.text,
  style,
  ...rest
}: AppTextProps) {
  return <Text {...rest} style={[{ fontFamily: fonts[weight], fontSize: size, color }, style]} />;
}
