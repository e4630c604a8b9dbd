import { useState } from "react";
import {
  type StyleProp,
  StyleSheet,
  type TextStyle,
  TouchableOpacity,
  type ViewStyle,
} from "react-native";
import { ChevronRight, type Icon } from "./icons";
import { fitText, hasAmount, MoneyText } from "./Money";
import { colors, radius, useIsWide } from "./theme";
import { withoutArrow } from "./withoutArrow";

type ButtonProps = {
  title: string;
  /** Stands before the title. */
  icon?: Icon;
  /** For screen readers, where several buttons have one title. */
  accessibilityLabel?: string;
  onPress?: () => void;
  /**
   * `primary` is the next step, and `end` the one that can't be taken back. `navy` is a choice beside
   * it; `onNavy` stands on a navy ground.
   */
  variant?: keyof typeof looks;
  /** On a navy ground, what is switched off is navy too. */
  isOnNavy?: boolean;
  disabled?: boolean;
  fullWidth?: boolean;
  fontSize?: number;
  style?: StyleProp<ViewStyle>;
  textStyle?: StyleProp<TextStyle>;
};

/** Below this size a title rather takes a second line. */
const SMALLEST = 14;

/** The plain button. Screens take `AppButton`, which knows its sizes. */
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
  const look = disabled ? (isOnNavy ? offOnNavy : off) : looks[variant];
  const words = withoutArrow(title);
  const [width, setWidth] = useState(Number.POSITIVE_INFINITY);
  const signs = (Sign ? 28 : 0) + (words === title ? 0 : fontSize + 10);
  // An amount stays in line with its words.
  const isFitted = hasAmount(words);
  const size = isFitted
    ? Math.min(fontSize, Math.max(SMALLEST, fitText(words, fontSize, width - signs - 16).size))
    : fontSize;
  return (
    <TouchableOpacity
      accessibilityRole="button"
      accessibilityLabel={accessibilityLabel}
      aria-disabled={disabled}
      activeOpacity={0.8}
      disabled={disabled}
      onPress={onPress}
      onLayout={isFitted ? ({ nativeEvent }) => setWidth(nativeEvent.layout.width) : undefined}
      style={[styles.base, fullWidth && styles.fullWidth, look.box, style]}
    >
      {Sign ? <Sign size={20} color={look.text} /> : null}
      <MoneyText
        text={words}
        weight="bold"
        size={size}
        allowFontScaling={!isFitted}
        color={look.text}
        numberOfLines={2}
        style={[styles.text, textStyle]}
      />
      {words === title ? null : <ChevronRight size={fontSize + 2} color={look.text} />}
    </TouchableOpacity>
  );
}

export type AppButtonProps = Omit<ButtonProps, "fontSize"> & { size?: keyof typeof sizes };

/** The button of every screen. */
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
  /** The next step, in the foot of a screen. */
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

const off: Look = { box: { backgroundColor: colors.line }, text: colors.muted };
const offOnNavy: Look = {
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
