import { type ReactNode, type Ref, useEffect, useImperativeHandle, useRef, useState } from "react";
import {
  type StyleProp,
  StyleSheet,
  TextInput,
  type TextInputProps,
  View,
  type ViewStyle,
} from "react-native";
import { useIsHeightCramped } from "./AboveKeyboard";
import { AppText } from "./AppText";
import { useKeyboardInOverlay } from "./Overlay";
import { colors, fonts, radius, useIsWide } from "./theme";

export type InputProps = TextInputProps & {
  label?: string;
  required?: boolean;
  /** `true` gives the box a red border. A text does the same and is also shown below the box. */
  error?: boolean | string;
  /**
   * Whether the typed text was refused. Then the field gets the focus and selects the text, so that
   * the next key replaces it. Set it to false when the text changes, else the new text is selected
   * too.
   */
  isRefused?: boolean;
  /** Shown at the right end inside the box. */
  right?: ReactNode;
  boxStyle?: StyleProp<ViewStyle>;
  ref?: Ref<TextInput>;
};

/** A text field with its label. It has one line, unless `multiline` is set. */
export function Input(props: InputProps) {
  const { label, required, error, isRefused, right, boxStyle, style, ref, ...field } = props;
  const { onFocus, onBlur, multiline, autoFocus, ...others } = field;
  // Enter also closes the keyboard while the keyboard hides the foot, because the foot may show the
  // result.
  const onEnter = useIsHeightCramped() ? "blurAndSubmit" : "submit";
  const { submitBehavior = multiline ? "newline" : onEnter, ...rest } = others;
  const wide = useIsWide();
  const [focused, setFocused] = useState(false);
  const input = useRef<TextInput>(null);
  useImperativeHandle(ref, () => input.current as TextInput);
  useEffect(() => {
    if (isRefused) input.current?.focus();
  }, [isRefused]);
  useKeyboardInOverlay(input, autoFocus);
  return (
    <View>
      {label ? (
        <AppText size={wide ? 15 : 14} style={styles.label}>
          {label}
          {required ? <AppText color={colors.red}>*</AppText> : null}
        </AppText>
      ) : null}
      <View
        style={[
          styles.box,
          wide && styles.boxWide,
          focused && styles.boxFocused,
          error ? styles.boxWithError : null,
          boxStyle,
        ]}
      >
        <TextInput
          ref={input}
          autoFocus={autoFocus}
          multiline={multiline}
          submitBehavior={submitBehavior}
          // React Native's web version only supports this older property.
          blurOnSubmit={submitBehavior === "blurAndSubmit"}
          selection={isRefused ? { start: 0, end: rest.value?.length ?? 0 } : undefined}
          accessibilityLabel={label}
          placeholderTextColor={colors.muted}
          onFocus={(event) => {
            setFocused(true);
            onFocus?.(event);
          }}
          onBlur={(event) => {
            setFocused(false);
            onBlur?.(event);
          }}
          {...rest}
          style={[styles.field, wide && styles.fieldWide, style]}
        />
        {right}
      </View>
      {typeof error === "string" && error !== "" ? (
        <AppText weight="medium" size={wide ? 14 : 13} color={colors.red} style={styles.error}>
          {error}
        </AppText>
      ) : null}
    </View>
  );
}

/** The text field that screens use. */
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
  boxFocused: { borderColor: colors.blue },
  boxWithError: { borderColor: colors.red },
  field: {
    flex: 1,
    alignSelf: "stretch",
    // Browsers give text fields a minimum width, and draw a second frame inside the box.
    minWidth: 0,
    outlineWidth: 0,
    outlineStyle: "solid",
    fontFamily: fonts.regular,
    fontSize: 14,
    color: colors.text,
  },
  fieldWide: { fontSize: 16 },
  error: { marginTop: 8, lineHeight: 19 },
});
