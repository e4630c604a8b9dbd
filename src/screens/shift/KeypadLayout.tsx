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
 * Returns the height of a keypad's key. On tablets, it is chosen so that four rows of keys fit into
 * the window between the system's bars; on phones, it is fixed. `around`: the height of everything
 * else on the screen. `most`: the greatest height of a key.
 */
export function useKeyHeight({ around, most }: { around: number; most: number }): number {
  const { height } = useWindowDimensions();
  const { top = 0, bottom = 0 } = useContext(WindowInsets) ?? {};
  const fittingHeight = Math.min(most, Math.floor((height - top - bottom - around) / 4));
  return useIsWide() ? Math.max(44, fittingHeight) : 48;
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
 * which doesn't move. A phone in landscape is too low for both: there, the keypad is above the
 * content and scrolls too. While the system keyboard is open, it takes the keypad's place.
 */
export function KeypadLayout({ entry, keypad, style, children }: KeypadLayoutProps) {
  const wide = useIsWide();
  const isOnSide = useIsLowWindow() && wide;
  const isTyping = useIsKeyboardOpen();
  const keys = (
    <View style={[styles.keys, isOnSide && styles.first]}>
      <View style={styles.part}>{entry}</View>
      <View style={styles.part}>{keypad}</View>
    </View>
  );
  return (
    <>
      <ScrollColumn style={style}>
        {isOnSide ? keys : null}
        {children}
      </ScrollColumn>
      {isOnSide || isTyping ? null : keys}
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
  // The field and the keypad are beside each other if there is room for both.
  part: { flexGrow: 1, flexShrink: 1, flexBasis: 320, gap: 8 },
});
