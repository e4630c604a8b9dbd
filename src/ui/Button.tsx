import { useState } from "react";
import {
  type StyleProp,
  StyleSheet,
  type TextStyle,
  TouchableOpacity,
  type ViewStyle,
} from "react-native";
import { ChevronRight, type Icon } from "./icons";
import { containsCurrency, fitText, MoneyText } from "./Money";
import { colors, radius, useIsWide } from "./theme";
import { withoutArrow } from "./withoutArrow";

type ButtonProps = {
  title: string;
  icon?: Icon;
  /** For screen readers, if several buttons have the same title. */
  accessibilityLabel?: string;
  onPress?: () => void;
  /**
   * `primary` is the next step, `end` an action that can't be undone, and `navy` another choice
   * beside `primary`. `onNavy` is for navy backgrounds.
   */
  variant?: keyof typeof looks;
  /** Whether the background is navy. Then the button is also navy while it is disabled. */
  isOnNavy?: boolean;
  disabled?: boolean;
  fullWidth?: boolean;
  fontSize?: number;
  style?: StyleProp<ViewStyle>;
  textStyle?: StyleProp<TextStyle>;
};

/** Titles aren't shrunk below this font size. They wrap onto a second line instead. */
const MIN_FONT_SIZE = 14;

/**
 * The basis of `AppButton`: a button whose height and font size the caller sets. Screens use
 * `AppButton`.
 */
export function Button({
  title,
  icon: Sign,
  accessibilityLabel = title,
  onPress,
  variant = "primary",
  isOnNavy = variant === "onNavy",
  disabled = false,
  fullWidth = true,
  fontSize = 16,
  style,
  textStyle,
}: ButtonProps) {
  const look = disabled ? (isOnNavy ? disabledLookOnNavy : disabledLook) : looks[variant];
  const titleText = withoutArrow(title);
  const [width, setWidth] = useState(Number.POSITIVE_INFINITY);
  const iconsWidth = (Sign ? 28 : 0) + (titleText === title ? 0 : fontSize + 10);
  // A title with an amount is shrunk, so that the amount isn't wrapped.
  const hasAmount = containsCurrency(titleText);
  const size = hasAmount
    ? Math.min(
        fontSize,
        Math.max(MIN_FONT_SIZE, fitText(titleText, fontSize, width - iconsWidth - 16).size),
      )
    : fontSize;
  return (
    <TouchableOpacity
      accessibilityRole="button"
      accessibilityLabel={accessibilityLabel}
      aria-disabled={disabled}
      activeOpacity={0.8}
      disabled={disabled}
      onPress={onPress}
      onLayout={hasAmount ? ({ nativeEvent }) => setWidth(nativeEvent.layout.width) : undefined}
      style={[styles.base, fullWidth && styles.fullWidth, look.box, style]}
    >
      {Sign ? <Sign size={20} color={look.text} /> : null}
      <MoneyText
        text={titleText}
        weight="bold"
        size={size}
        allowFontScaling={!hasAmount}
        color={look.text}
        numberOfLines={2}
        style={[styles.text, textStyle]}
      />
      {titleText === title ? null : <ChevronRight size={fontSize + 2} color={look.text} />}
    </TouchableOpacity>
  );
}

export type AppButtonProps = Omit<ButtonProps, "fontSize"> & { size?: keyof typeof sizes };

/**
 * The button that screens use. Its height and font size depend on `size` and on the window's width.
 */
export function AppButton({ size = "lg", style, ...rest }: AppButtonProps) {
  const wide = useIsWide();
  const { height, fontSize, ...box } = sizes[size];
  return (
    <Button
      {...rest}
      fontSize={wide ? fontSize.wide : fontSize.phone}
      style={[{ height: wide ? height.wide : height.phone, ...box }, style]}
    />
  );
}

const sizes = {
  sm: {
    height: { phone: 44, wide: 44 },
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
  /** For the next step, in the foot of a screen. */
  xl: { height: { phone: 64, wide: 64 }, fontSize: { phone: 20, wide: 20 }, borderRadius: 14 },
};

type Look = { box: ViewStyle; text: string };

const looks = {
  primary: { box: { backgroundColor: colors.orange }, text: colors.navyDark },
  secondary: {
    box: { backgroundColor: colors.card, borderWidth: 1.5, borderColor: colors.blue },
    text: colors.blue,
  },
  danger: {
    box: { backgroundColor: colors.card, borderWidth: 1.5, borderColor: colors.red },
    text: colors.red,
  },
  end: { box: { backgroundColor: colors.red }, text: colors.white },
  navy: { box: { backgroundColor: colors.navy }, text: colors.white },
  onNavy: { box: { borderWidth: 1, borderColor: `${colors.navyTint}66` }, text: colors.white },
} satisfies Record<string, Look>;

const disabledLook: Look = { box: { backgroundColor: colors.line }, text: colors.muted };
const disabledLookOnNavy: Look = {
  box: { backgroundColor: `${colors.navyTint}33` },
  text: colors.navyTint,
};

const styles = StyleSheet.create({
  base: {
    flexDirection: "row",
    gap: 8,
    height: 56,
    borderRadius: radius.cta,
    alignItems: "center",
    justifyContent: "center",
  },
  fullWidth: { alignSelf: "stretch" },
  text: { flexShrink: 1, textAlign: "center" },
});
