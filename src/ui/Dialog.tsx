import type { ReactNode } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { useIsCramped } from "./AboveKeyboard";
import { AppText } from "./AppText";
import { Overlay } from "./Overlay";
import { colors, radius, useIsWide } from "./theme";

type DialogProps = {
  title: string;
  /** The system's back, or Escape in a browser. Without it only the dialog's own buttons close it. */
  onClose?: () => void;
  /** Stands in place of the title, from edge to edge. */
  header?: ReactNode;
  maxWidth?: number;
  /** On phones it lies at the lower edge, where the thumb is. */
  isSheet?: boolean;
  /** The ways out, and what came of them. They stay in sight below what scrolls. */
  foot?: ReactNode;
  children?: ReactNode;
};

/** A card above the screen, shown for as long as it is mounted. */
export function Dialog(props: DialogProps) {
  const { title, onClose, header, maxWidth = 420, isSheet, foot, children } = props;
  const isLow = !useIsWide() && isSheet;
  return (
    <Overlay title={title} onClose={onClose}>
      <View style={[styles.around, isLow && styles.below]}>
        <View style={[styles.card, isLow ? styles.lowCard : { maxWidth }]}>
          <ScrollView style={styles.scroll} keyboardShouldPersistTaps="handled">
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
  return useIsCramped() ? null : <View style={styles.foot}>{children}</View>;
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
