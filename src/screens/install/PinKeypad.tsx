/*
 * Draws the PIN keys in rows of three and reports each tap through `onPress`. It holds no entry
 * itself, so the caller decides what a key does. Keys other than digits get a tinted background
 * and smaller text.
 */
import { StyleSheet, TouchableOpacity, View } from "react-native";
import { PIN_KEYS, type PinKey } from "../../staff/pins/newPinEntry";
import { AppText } from "../../ui/AppText";
import { colors, radius, useIsWide } from "../../ui/theme";

export function PinKeypad({ onPress }: { onPress: (key: PinKey) => void }) {
  const wide = useIsWide();
  return (
    <View style={[styles.keys, wide && styles.keysWide]}>
      {PIN_KEYS.map((key) => {
        // Compares by character order, which suits keys of one character: "7" lies between "0" and
        // "9", while "C" sorts after "9".
        const isDigit = key >= "0" && key <= "9";
        return (
          <TouchableOpacity
            key={key}
            accessibilityRole="button"
            activeOpacity={0.6}
            onPress={() => onPress(key)}
            style={[styles.key, wide && styles.keyWide, !isDigit && styles.utility]}
          >
            <AppText weight="semibold" size={isDigit ? 26 : 20} color={colors.navy}>
              {key}
            </AppText>
          </TouchableOpacity>
        );
      })}
    </View>
  );
}

/**
 * Must leave room for three keys: at a width of 320, 3 × 96 + 2 × 10 = 308 fits, and the other 12
 * widen each key to 100. Above 16, the third key would wrap.
 */
const GAP = 10;

const styles = StyleSheet.create({
  keys: {
    width: "100%",
    maxWidth: 320,
    flexDirection: "row",
    flexWrap: "wrap",
    alignSelf: "center",
    gap: GAP,
  },
  keysWide: { maxWidth: 380 },
  key: {
    // Three to a row: the space that is left after the gaps is shared out.
    flexGrow: 1,
    flexBasis: "30%",
    height: 60,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: radius.input,
    backgroundColor: colors.card,
  },
  keyWide: { height: 72 },
  utility: { backgroundColor: colors.paleBlue },
});
