import { type StyleProp, StyleSheet, TouchableOpacity, View, type ViewStyle } from "react-native";
import { AppText } from "./AppText";
import { ChevronRight } from "./icons";
import { colors } from "./theme";
import { withoutArrow } from "./withoutArrow";

type TextLinkProps = {
  title: string;
  onPress: () => void;
  color?: string;
  disabled?: boolean;
  style?: StyleProp<ViewStyle>;
};

/** A button that looks like a link. It can be tapped as easily as a button. */
export function TextLink({ title, onPress, color = colors.blue, disabled, style }: TextLinkProps) {
  const text = withoutArrow(title);
  const ink = disabled ? colors.faint : color;
  return (
    <TouchableOpacity
      accessibilityRole="button"
      accessibilityLabel={title}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={onPress}
      style={[styles.link, style]}
    >
      <View style={styles.row}>
        <AppText weight="semibold" size={15} color={ink} style={styles.words}>
          {text}
        </AppText>
        {text === title ? null : <ChevronRight size={17} color={ink} />}
      </View>
    </TouchableOpacity>
  );
}

const styles = StyleSheet.create({
  link: { minWidth: 44, minHeight: 44, alignItems: "center", justifyContent: "center" },
  row: { flexDirection: "row", alignItems: "center", gap: 4 },
  words: { flexShrink: 1 },
});
