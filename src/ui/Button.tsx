import {
  type StyleProp,
  StyleSheet,
  type TextStyle,
  TouchableOpacity,
  type ViewStyle,
} from "react-native";
import { AppText } from "./AppText";
import { colors, radius, useIsWide } from "./theme";

export type ButtonProps = {
  title: string;
  onPress?: () => void;
  /** `navy` is a choice beside the next step; `onNavy` stands on a navy ground. */
  variant?: "primary" | "secondary" | "danger" | "navy" | "onNavy";
  disabled?: boolean;
  fullWidth?: boolean;
  style?: StyleProp<ViewStyle>;
  textStyle?: StyleProp<TextStyle>;
};

/** The plain button. Screens take `AppButton`, which knows its sizes. */
export function Button({
  title,
  onPress,
  variant = "primary",
  disabled = false,
  fullWidth = true,
  style,
  textStyle,
}: ButtonProps) {
  const look = disabled ? (variant === "onNavy" ? offOnNavy : off) : looks[variant];
  return (
    <TouchableOpacity
      accessibilityRole="button"
      aria-disabled={disabled}
      activeOpacity={0.8}
      disabled={disabled}
      onPress={onPress}
      style={[styles.base, fullWidth && styles.fullWidth, look.box, style]}
    >
      <AppText
        weight="bold"
        size={16}
        color={look.text}
        numberOfLines={1}
        style={[styles.text, textStyle]}
      >
        {title}
      </AppText>
    </TouchableOpacity>
  );
}

export type AppButtonProps = ButtonProps & { size?: keyof typeof sizes };

/** The button of every screen. */
export function AppButton({ size = "lg", style, textStyle, ...rest }: AppButtonProps) {
  const wide = useIsWide();
  const { height, fontSize, ...box } = sizes[size];
  return (
    <Button
      {...rest}
      style={[{ height: wide ? height.wide : height.phone, ...box }, style]}
      textStyle={[{ fontSize: wide ? fontSize.wide : fontSize.phone }, textStyle]}
    />
  );
}

const sizes = {
  sm: {
    height: { phone: 36, wide: 44 },
    fontSize: { phone: 13, wide: 14 },
    borderRadius: 10,
    paddingHorizontal: 12,
  },
  md: {
    height: { phone: 46, wide: 50 },
    fontSize: { phone: 14, wide: 15 },
    borderRadius: 12,
    paddingHorizontal: 14,
  },
  lg: { height: { phone: 56, wide: 60 }, fontSize: { phone: 16, wide: 17 }, borderRadius: 14 },
  /** The next step, in the foot of a screen. */
  xl: { height: { phone: 64, wide: 64 }, fontSize: { phone: 20, wide: 20 }, borderRadius: 14 },
};

type Look = { box: ViewStyle; text: string };

const looks: Record<NonNullable<ButtonProps["variant"]>, Look> = {
  primary: { box: { backgroundColor: colors.orange }, text: colors.navyDark },
  secondary: {
    box: { backgroundColor: colors.card, borderWidth: 1.5, borderColor: colors.blue },
    text: colors.blue,
  },
  danger: { box: { backgroundColor: colors.red }, text: colors.white },
  navy: { box: { backgroundColor: colors.navy }, text: colors.white },
  onNavy: { box: { borderWidth: 1, borderColor: `${colors.navyTint}66` }, text: colors.white },
};

const off: Look = { box: { backgroundColor: colors.line }, text: colors.muted };
const offOnNavy: Look = {
  box: { backgroundColor: `${colors.navyTint}33` },
  text: colors.navyTint,
};

const styles = StyleSheet.create({
  base: {
    height: 56,
    borderRadius: radius.cta,
    alignItems: "center",
    justifyContent: "center",
    marginTop: 16,
  },
  fullWidth: { alignSelf: "stretch" },
  text: { textAlign: "center" },
});
