import { Text, type TextProps } from "react-native";
import { colors, fonts } from "./theme";

export type AppTextProps = TextProps & {
  weight?: keyof typeof fonts;
  size?: number;
  color?: string;
};

/** Text in the app's own font. `style` overrides the other properties. */
export function AppText({
  weight = "regular",
  size = 14,
  color = colors.text,
  style,
  ...rest
}: AppTextProps) {
  return <Text {...rest} style={[{ fontFamily: fonts[weight], fontSize: size, color }, style]} />;
}
