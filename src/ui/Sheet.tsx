import { useFocusEffect } from "@react-navigation/native";
import { type ReactNode, useCallback } from "react";
import { KeyboardAvoidingView, Modal, Pressable, ScrollView, StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { onSystemBack } from "../platform/systemBack";
import { AppText } from "./AppText";
import { TextLink } from "./TextLink";
import { colors, useIsWide } from "./theme";
import { useLang } from "./useLang";
import { useSettled } from "./useSettled";

type SheetProps = { title: string; onClose: () => void; children?: ReactNode };

/**
 * What belongs to one thing of the screen: a `SheetPage`, which may give way to another. On tablets it is
 * the right column, and the screen beside it can be used; on phones it rises from below.
 */
export function Sheet(props: SheetProps) {
  return useIsWide() ? <SideSheet {...props} /> : <LowSheet {...props} />;
}

function SideSheet({ title, onClose, children }: SheetProps) {
  useFocusEffect(
    useCallback(
      () =>
        onSystemBack(() => {
          onClose();
          return true;
        }),
      [onClose],
    ),
  );
  return (
    <View role="region" aria-label={title} style={styles.side}>
      {children}
    </View>
  );
}

function LowSheet({ title, onClose, children }: SheetProps) {
  const { top } = useSafeAreaInsets();
  return (
    <Modal transparent visible animationType="fade" aria-label={title} onRequestClose={onClose}>
      <KeyboardAvoidingView behavior="padding" style={[styles.backdrop, { paddingTop: 56 + top }]}>
        <Pressable accessible={false} onPress={onClose} style={StyleSheet.absoluteFill} />
        <View style={styles.low}>{children}</View>
      </KeyboardAvoidingView>
    </Modal>
  );
}

type SheetPageProps = {
  title: string;
  /** Stands below all that scrolls. */
  foot?: ReactNode;
  /** The way out, unless the foot has it, and what it is called where it doesn't close the sheet. */
  onLeave?: () => void;
  leaveTitle?: string;
  children?: ReactNode;
};

export function SheetPage({ title, foot, onLeave, leaveTitle, children }: SheetPageProps) {
  const { t } = useLang();
  const { bottom } = useSafeAreaInsets();
  const wide = useIsWide();
  // A second tap on what has opened it isn't meant for what stands there now.
  const isSettled = useSettled(title, "");
  return (
    <View pointerEvents={isSettled ? "auto" : "none"} style={wide ? styles.whole : styles.short}>
      <ScrollView
        keyboardShouldPersistTaps="handled"
        style={wide ? styles.whole : styles.short}
        contentContainerStyle={[styles.content, foot ? null : { paddingBottom: 12 + bottom }]}
      >
        <View style={styles.head}>
          <AppText accessibilityRole="header" weight="bold" size={26} style={styles.title}>
            {title}
          </AppText>
          {onLeave ? (
            <TextLink
              title={leaveTitle ?? t("cm_close")}
              color={colors.blueDark}
              onPress={onLeave}
            />
          ) : null}
        </View>
        {children}
      </ScrollView>
      {foot}
    </View>
  );
}

const styles = StyleSheet.create({
  side: { width: 400, backgroundColor: colors.card, borderLeftWidth: 1, borderColor: colors.line },
  backdrop: { flex: 1, justifyContent: "flex-end", backgroundColor: "rgba(16, 24, 69, 0.55)" },
  low: {
    flexShrink: 1,
    overflow: "hidden",
    borderTopLeftRadius: 20,
    borderTopRightRadius: 20,
    backgroundColor: colors.card,
  },
  whole: { flex: 1 },
  short: { flexGrow: 0, flexShrink: 1 },
  content: { flexGrow: 1, gap: 8, padding: 12, paddingTop: 10 },
  head: { flexDirection: "row", alignItems: "center", gap: 12, paddingHorizontal: 4 },
  title: { flex: 1, lineHeight: 32 },
});
