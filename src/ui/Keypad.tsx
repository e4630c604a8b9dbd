import { useRef } from "react";
import { type NativeTouchEvent, StyleSheet, TouchableOpacity, View } from "react-native";
import { isTouched } from "../platform/isTouched";
import { AppText } from "./AppText";
import { Delete } from "./icons";
import { colors, radius } from "./theme";
import { useFingers } from "./useFingers";
import { useLang } from "./useLang";

type KeypadProps<Key extends string> = {
  /**
   * Shown in rows of three. `onPress` has to handle all of them, also "⌫" (delete the last
   * character) and "OK" (go on).
   */
  keys: readonly Key[];
  onPress: (key: Key) => void;
  keyHeight?: number;
  gap?: number;
  /** Makes the keys grey, for a white background. */
  isOnWhite?: boolean;
};

/** A keypad for a PIN or an amount. */
export function Keypad<Key extends string>(props: KeypadProps<Key>) {
  const { keys, onPress, keyHeight = 64, gap = 8, isOnWhite } = props;
  const { t } = useLang();
  const views = useRef(new Map<Key, View | null>()).current;
  const findTouchedKey = (finger: NativeTouchEvent) =>
    keys.find((key) => {
      const view = views.get(key);
      return view && isTouched(view, finger);
    });
  return (
    <View {...useFingers(findTouchedKey, onPress)} style={[styles.keys, { gap }]}>
      {keys.map((key) => (
        <TouchableOpacity
          key={key}
          ref={(view) => void views.set(key, view)}
          accessibilityRole="button"
          accessibilityLabel={key === "⌫" ? t("delete") : key}
          activeOpacity={0.6}
          onPress={() => onPress(key)}
          style={[
            styles.key,
            { height: keyHeight },
            isOnWhite && styles.onWhite,
            key === "OK" && styles.next,
          ]}
        >
          {key === "⌫" ? (
            <Delete size={24} color={colors.navy} />
          ) : (
            <AppText
              weight={key === "OK" ? "bold" : "semibold"}
              size={key === "OK" ? 20 : keyHeight > 72 ? 30 : 24}
              color={key === "OK" ? colors.navyDark : colors.navy}
            >
              {key}
            </AppText>
          )}
        </TouchableOpacity>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  keys: { width: "100%", flexDirection: "row", flexWrap: "wrap" },
  key: {
    // Makes rows of three keys, which share the width that the gaps leave.
    flexGrow: 1,
    flexBasis: "30%",
    alignItems: "center",
    justifyContent: "center",
    borderRadius: radius.input,
    backgroundColor: colors.card,
  },
  onWhite: { backgroundColor: colors.bg },
  next: { backgroundColor: colors.orange },
});
