import { type ReactNode, useContext } from "react";
import {
  type StyleProp,
  StyleSheet,
  useWindowDimensions,
  View,
  type ViewStyle,
} from "react-native";
import { useIsKeyboardOpen } from "../../ui/AboveKeyboard";
import { WindowInsets } from "../../ui/ClearOfNavigationBar";
import { ScrollColumn } from "../../ui/ScreenWithSideColumn";
import { colors, useIsLowWindow, useIsWide } from "../../ui/theme";

/**
 * Returns the height of a keypad's key. It is chosen so that four rows of keys fit into the window
 * between the system's bars. `around`: the height of everything else on the screen. `most`: the
 * greatest height of a key on a tablet.
 */
export function useKeyHeight({ around, most }: { around: number; most: number }): number {
  const { height } = useWindowDimensions();
  const { top = 0, bottom = 0 } = useContext(WindowInsets) ?? {};
  const fittingHeight = Math.floor((height - top - bottom - around) / 4);
  const [least, greatest] = useIsWide() ? [44, most] : [40, 48];
  return Math.max(least, Math.min(greatest, fittingHeight));
}

type KeypadLayoutProps = {
  /** The field that the keypad fills, and the result. */
  entry: ReactNode;
  keypad: ReactNode;
  /** The style of the scrolling part. */
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
};

/**
 * The layout of a screen with a keypad and no side column. The content scrolls above the keypad,
 * which doesn't move. Small phones, and phones in landscape, are too low for both: there, the keypad
 * is above the content and scrolls too. While the system keyboard is open, it takes the keypad's
 * place.
 */
export function KeypadLayout({ entry, keypad, style, children }: KeypadLayoutProps) {
  const wide = useIsWide();
  const isLow = useIsLowWindow();
  const isTyping = useIsKeyboardOpen();
  const keys = (
    <View style={[styles.keys, isLow && (wide ? styles.first : styles.firstOnPhone)]}>
      <View style={styles.part}>{entry}</View>
      <View style={styles.part}>{keypad}</View>
    </View>
  );
  return (
    <>
      <ScrollColumn style={isLow ? null : style}>
        {isLow ? keys : null}
        {children}
      </ScrollColumn>
      {isLow || isTyping ? null : keys}
    </>
  );
}

const styles = StyleSheet.create({
  keys: {
    flexDirection: "row",
    flexWrap: "wrap",
    rowGap: 8,
    columnGap: 16,
    padding: 12,
    paddingTop: 10,
    borderTopWidth: 1,
    borderColor: colors.line,
    backgroundColor: colors.card,
  },
  // Reaches from edge to edge, right below the header.
  first: { margin: -16, marginBottom: 0, borderTopWidth: 0, borderBottomWidth: 1 },
  firstOnPhone: { margin: -12, marginBottom: 0, borderTopWidth: 0, borderBottomWidth: 1 },
  // The field and the keypad are beside each other if there is room for both.
  part: { flexGrow: 1, flexShrink: 1, flexBasis: 320, gap: 8 },
});
