import type { ReactNode } from "react";
import {
  type StyleProp,
  StyleSheet,
  useWindowDimensions,
  View,
  type ViewStyle,
} from "react-native";
import { useIsTyping } from "../../ui/AboveKeyboard";
import { ScrollColumn } from "../../ui/Columns";
import { colors, useIsLow, useIsWide } from "../../ui/theme";

/** The height of a key: four rows of them fit into the window, with all that stands around them. */
export function useKeyHeight({ around, most }: { around: number; most: number }): number {
  const { height } = useWindowDimensions();
  const fitting = Math.min(most, Math.floor((height - around) / 4));
  return useIsWide() ? Math.max(44, fitting) : 48;
}

type KeysBelowProps = {
  /** What is typed, and what came of it. */
  entry: ReactNode;
  keypad: ReactNode;
  /** Of what scrolls. */
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
};

/**
 * A screen without a paper: it scrolls above its keys, which never move. A phone on its side has no room
 * for both. There the keys come first, and scroll too. The system's keyboard takes their place while it is open.
 */
export function KeysBelow({ entry, keypad, style, children }: KeysBelowProps) {
  const wide = useIsWide();
  const isOnSide = useIsLow() && wide;
  const isTyping = useIsTyping();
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
  // From edge to edge, below the header.
  first: { margin: -16, marginBottom: 0, borderTopWidth: 0, borderBottomWidth: 1 },
  // Beside each other where both have room.
  part: { flexGrow: 1, flexShrink: 1, flexBasis: 320, gap: 8 },
});
