import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { useIsHeightCramped } from "./AboveKeyboard";
import { AppText } from "./AppText";
import { Overlay } from "./Overlay";
import { ScrollView } from "./scrolling";
import { colors, radius, useIsWide } from "./theme";

type DialogProps = {
  title: string;
  /**
   * Called when the user presses the system's Back, or Escape in a browser. Without it, only the
   * dialog's own buttons close it.
   */
  onClose?: () => void;
  /** Shown in place of the title, without a margin. */
  header?: ReactNode;
  maxWidth?: number;
  /** On phones, shows the dialog at the bottom of the screen, where the thumb reaches it. */
  isSheet?: boolean;
  /**
   * The buttons that end the dialog, and messages about their result. They don't scroll with the
   * rest.
   */
  foot?: ReactNode;
  children?: ReactNode;
};

/** A card above the dimmed screen. It is open as long as it is mounted. */
export function Dialog(props: DialogProps) {
  const { title, onClose, header, maxWidth = 420, isSheet, foot, children } = props;
  const isAtBottom = !useIsWide() && isSheet;
  return (
    <Overlay title={title} onClose={onClose}>
      <View style={[styles.around, isAtBottom && styles.below]}>
        <View style={[styles.card, isAtBottom ? styles.lowCard : { maxWidth }]}>
          <ScrollView style={styles.scroll}>
            {header}
            <View style={[styles.content, foot ? styles.aboveFoot : null]}>
              {header ? null : (
                <AppText
                  accessibilityRole="header"
                  weight="bold"
                  size={20}
                  style={[styles.title, isSheet && styles.centred]}
                >
                  {title}
                </AppText>
              )}
              {children}
            </View>
          </ScrollView>
          {foot ? <DialogFoot>{foot}</DialogFoot> : null}
        </View>
      </View>
    </Overlay>
  );
}

function DialogFoot({ children }: { children: ReactNode }) {
  return useIsHeightCramped() ? null : <View style={styles.foot}>{children}</View>;
}

const styles = StyleSheet.create({
  around: { flex: 1, alignItems: "center", justifyContent: "center", padding: 20 },
  below: { justifyContent: "flex-end", padding: 0 },
  lowCard: { borderBottomLeftRadius: 0, borderBottomRightRadius: 0 },
  card: {
    width: "100%",
    flexShrink: 1,
    overflow: "hidden",
    borderRadius: radius.xl,
    backgroundColor: colors.card,
  },
  scroll: { flexGrow: 0 },
  content: { padding: 24 },
  aboveFoot: { paddingBottom: 8 },
  foot: { gap: 12, paddingTop: 12, paddingHorizontal: 24, paddingBottom: 24 },
  title: { lineHeight: 26 },
  centred: { textAlign: "center" },
});
