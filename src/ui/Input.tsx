import {
  type StyleProp,
  StyleSheet,
  TextInput,
  type TextInputProps,
  View,
  type ViewStyle,
} from "react-native";
import { AppText } from "./AppText";
import { colors, fonts, radius, useIsWide } from "./theme";

export type InputProps = TextInputProps & {
  label?: string;
  required?: boolean;
  /** true only reddens the box; a text also stands below it. */
  error?: boolean | string;
  boxStyle?: StyleProp<ViewStyle>;
};

/** A text field of one line with its label. */
export function Input({ label, required, error, boxStyle, style, ...field }: InputProps) {
  const wide = useIsWide();
  return (
    <View>
      {label ? (
        <AppText size={wide ? 15 : 14} style={styles.label}>
          {label}
          {required ? <AppText color={colors.red}>*</AppText> : null}
        </AppText>
      ) : null}
      <View
        style={[styles.box, wide && styles.boxWide, error ? styles.boxWithError : null, boxStyle]}
      >
        <TextInput
          accessibilityLabel={label}
          placeholderTextColor={colors.faint}
          {...field}
          style={[styles.field, wide && styles.fieldWide, style]}
        />
      </View>
      {typeof error === "string" && error !== "" ? (
        <AppText weight="medium" size={wide ? 14 : 13} color={colors.red} style={styles.error}>
          {error}
        </AppText>
      ) : null}
    </View>
  );
}

/** The text field of every screen. */
export const AppInput = Input;

const styles = StyleSheet.create({
  label: { marginBottom: 8 },
  box: {
    flexDirection: "row",
    alignItems: "center",
    height: 56,
    borderRadius: radius.input,
    borderWidth: 1,
    borderColor: "#BDBDBD",
    paddingHorizontal: 16,
    backgroundColor: colors.card,
  },
  boxWide: { height: 60, paddingHorizontal: 20 },
  boxWithError: { borderColor: colors.red },
  field: {
    flex: 1,
    alignSelf: "stretch",
    // A browser gives text fields a minimum width of their own.
    minWidth: 0,
    fontFamily: fonts.regular,
    fontSize: 14,
    color: colors.text,
  },
  fieldWide: { fontSize: 16 },
  error: { marginTop: 8, lineHeight: 19 },
});
