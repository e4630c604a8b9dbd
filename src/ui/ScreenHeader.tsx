import type { ReactNode } from "react";
import { StyleSheet, TouchableOpacity, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { useIsHeightCramped } from "./AboveKeyboard";
import { AppText } from "./AppText";
import { BackChevron } from "./BackChevron";
import { Menu } from "./icons";
import { colors } from "./theme";
import { useLang } from "./useLang";

export type ScreenHeaderProps = {
  title: string;
  sub?: string;
  /** The colour of a dot before `sub`. */
  dot?: string;
  onBack?: () => void;
  /** The Back button's text for screen readers, if it does something else than go back. */
  backLabel?: string;
  /** Opens the drawer menu. Screens of that menu have a menu button in place of the Back button. */
  onMenu?: () => void;
  /** Puts a dot on the menu button, because something in the menu is new. */
  hasNews?: boolean;
  right?: ReactNode;
};

/** The navy bar at the top of a screen. */
export function ScreenHeader(props: ScreenHeaderProps) {
  const { title, sub, dot, onBack, backLabel, onMenu, hasNews, right } = props;
  const { t } = useLang();
  const { top } = useSafeAreaInsets();
  const hasMenuButton = onMenu !== undefined;
  const textStyle = hasMenuButton ? undefined : styles.centred;
  // While the keyboard leaves little height, only the part behind the status bar is drawn. Without
  // it, the white signs of the status bar couldn't be seen.
  if (useIsHeightCramped()) return <View style={[styles.bar, { height: top }]} />;
  return (
    <View style={[styles.bar, { height: HEADER_HEIGHT + top, paddingTop: top }]}>
      <View style={hasMenuButton ? styles.menuSlot : styles.slot}>
        {onMenu ? (
          <TouchableOpacity
            accessibilityRole="button"
            accessibilityLabel={t("action_open_menu")}
            hitSlop={6}
            onPress={onMenu}
            style={styles.button}
          >
            <Menu size={24} color={colors.white} />
            {hasNews ? <View style={styles.news} /> : null}
          </TouchableOpacity>
        ) : onBack ? (
          <TouchableOpacity
            accessibilityRole="button"
            accessibilityLabel={backLabel ?? t("c_back")}
            hitSlop={12}
            onPress={onBack}
            style={styles.button}
          >
            <BackChevron size={24} color={colors.white} />
          </TouchableOpacity>
        ) : null}
      </View>
      <View style={styles.centre}>
        <AppText
          accessibilityRole="header"
          weight="bold"
          size={17}
          color={colors.white}
          numberOfLines={1}
          style={textStyle}
        >
          {title}
        </AppText>
        {sub ? (
          <View style={styles.sub}>
            {dot ? <View style={[styles.dot, { backgroundColor: dot }]} /> : null}
            <AppText
              size={13}
              color={colors.navyTint}
              numberOfLines={1}
              style={[styles.subWords, textStyle]}
            >
              {sub}
            </AppText>
          </View>
        ) : null}
      </View>
      <View style={[hasMenuButton ? null : styles.slot, styles.end]}>{right}</View>
    </View>
  );
}

const HEADER_HEIGHT = 56;

const styles = StyleSheet.create({
  bar: {
    flexDirection: "row",
    alignItems: "center",
    paddingHorizontal: 12,
    backgroundColor: colors.navy,
  },
  // Both sides have the same minimum width, so that the title is in the middle.
  slot: { minWidth: 48 },
  menuSlot: { width: 40 },
  end: { alignItems: "flex-end" },
  centre: { flex: 1 },
  sub: { flexDirection: "row", alignItems: "center", gap: 6 },
  subWords: { flex: 1 },
  dot: { width: 8, height: 8, borderRadius: 4 },
  news: {
    position: "absolute",
    top: 6,
    left: 20,
    width: 14,
    height: 14,
    borderWidth: 2,
    borderRadius: 7,
    borderColor: colors.navy,
    backgroundColor: colors.orange,
  },
  centred: { textAlign: "center" },
  button: { width: 44, height: 44, justifyContent: "center", paddingLeft: 4 },
});
