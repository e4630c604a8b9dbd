import { type StyleProp, StyleSheet, TouchableOpacity, type ViewStyle } from "react-native";
import { AppText } from "./AppText";
import { colors } from "./theme";

type TextLinkProps = {
  title: string;
  onPress: () => void;
  color?: string;
  disabled?: boolean;
  style?: StyleProp<ViewStyle>;
};

/** A way on that is only words, but as large under the finger as a button. */
export function TextLink({ title, onPress, color = colors.blue, disabled, style }: TextLinkProps) {
  return (
    <TouchableOpacity
      accessibilityRole="button"
      aria-disabled={disabled}
      disabled={disabled}
      onPress={onPress}
      style={[styles.link, style]}
    >
      <AppText weight="semibold" size={15} color={disabled ? colors.faint : color}>
        {title}
      </AppText>
    </TouchableOpacity>
  );
}

const styles = StyleSheet.create({
  link: { minWidth: 44, minHeight: 44, alignItems: "center", justifyContent: "center" },
});
