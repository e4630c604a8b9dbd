import { useFocusEffect } from "@react-navigation/native";
import { createContext, type ReactNode, useCallback, useContext, useState } from "react";
import { Pressable, StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { isAlertOpen } from "../base/alerts";
import { onSystemBack } from "../platform/systemBack";
import { hideKeyboardOr } from "./AboveKeyboard";
import { AppText } from "./AppText";
import { useDoubleTapGuard } from "./DoubleTapGuard";
import { Overlay } from "./Overlay";
import { ScrollView } from "./scrolling";
import { TextLink } from "./TextLink";
import { colors, SIDE_COLUMN_WIDTH, useHasSideColumn, useIsWide } from "./theme";
import { useLang } from "./useLang";

type SheetProps = {
  title: string;
  onClose: () => void;
  /**
   * Where the sheet is on tablets. "side": in place of the side column, while the rest of the
   * screen can still be used. "middle": in the middle of the dimmed screen. On tablets that are too
   * narrow for a side column, every sheet is in the middle.
   */
  place?: "side" | "middle";
  /**
   * Whether the user has to choose something in the sheet. Then a tap beside the sheet doesn't
   * close it, but the system's Back does.
   */
  isHeld?: boolean;
  children?: ReactNode;
};

/**
 * Shows details or a short form, beside the screen's content or over it. Its content is a
 * `SheetPage`, which can be replaced by another one. On phones, the sheet is at the bottom of the
 * dimmed screen.
 */
export function Sheet({ place = "side", ...props }: SheetProps) {
  const hasSideColumn = useHasSideColumn();
  const [isBeside, setIsBeside] = useState(hasSideColumn);
  // While an alert is open, the sheet doesn't change its place if the tablet is rotated. Otherwise
  // it would cover the alert.
  if (isBeside !== hasSideColumn && !isAlertOpen()) setIsBeside(hasSideColumn);
  return isBeside && place === "side" ? <SideSheet {...props} /> : <ModalSheet {...props} />;
}

/**
 * Whether the page fills the height of the side column. If not, it is only as high as its content.
 */
const FillsColumn = createContext(false);

function SideSheet({ title, onClose, children }: Omit<SheetProps, "place">) {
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
      <FillsColumn value={true}>{children}</FillsColumn>
    </View>
  );
}

function ModalSheet({ title, onClose, isHeld, children }: Omit<SheetProps, "place">) {
  const { top } = useSafeAreaInsets();
  const wide = useIsWide();
  const place = wide
    ? [styles.around, { paddingTop: top }]
    : [styles.below, { paddingTop: 56 + top }];
  return (
    <Overlay title={title} onClose={onClose}>
      <View style={[styles.whole, place]}>
        <Pressable
          accessible={false}
          disabled={isHeld}
          onPress={() => hideKeyboardOr(onClose)}
          style={StyleSheet.absoluteFill}
        />
        <View style={[styles.card, wide ? styles.middle : styles.low]}>{children}</View>
      </View>
    </Overlay>
  );
}

type SheetPageProps = {
  title: string;
  /** Shown below the part that scrolls. */
  foot?: ReactNode;
  /**
   * Called by the link at the top. Leave it out if `foot` has a button that closes the sheet.
   * `leaveTitle`: the link's text, "Close" by default.
   */
  onLeave?: () => void;
  leaveTitle?: string;
  /** Shown beside the title. */
  right?: ReactNode;
  children?: ReactNode;
};

/** The content of a `Sheet`: a title, a part that scrolls, and a foot. */
export function SheetPage(props: SheetPageProps) {
  const { title, foot, onLeave, leaveTitle, right, children } = props;
  const { t } = useLang();
  const height = useContext(FillsColumn) ? styles.whole : styles.short;
  useDoubleTapGuard(title);
  return (
    <View style={height}>
      <ScrollView
        style={height}
        contentContainerStyle={[styles.content, foot ? null : { paddingBottom: 12 }]}
      >
        <View style={styles.head}>
          <AppText accessibilityRole="header" weight="bold" size={26} style={styles.title}>
            {title}
          </AppText>
          {right}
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
  side: {
    width: SIDE_COLUMN_WIDTH,
    backgroundColor: colors.card,
    borderLeftWidth: 1,
    borderColor: colors.line,
  },
  below: { justifyContent: "flex-end" },
  around: { alignItems: "center", justifyContent: "center", paddingHorizontal: 24 },
  card: { flexShrink: 1, overflow: "hidden", backgroundColor: colors.card },
  low: { borderTopLeftRadius: 20, borderTopRightRadius: 20 },
  middle: { width: "100%", maxWidth: 720, marginVertical: 24, borderRadius: 20 },
  whole: { flex: 1 },
  short: { flexGrow: 0, flexShrink: 1 },
  content: { flexGrow: 1, gap: 8, padding: 12, paddingTop: 10 },
  head: { flexDirection: "row", alignItems: "center", gap: 12, paddingHorizontal: 4 },
  title: { flex: 1, lineHeight: 32 },
});
