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
  // Some sizes are calculated from the room that there is. 0 would end the app on Android.
  const fontSize = Math.max(1, size);
  return <Text {...rest} style={[{ fontFamily: fonts[weight], fontSize, color }, style]} />;
}
