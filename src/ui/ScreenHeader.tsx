import type { ReactNode } from "react";
import { StyleSheet, TouchableOpacity, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { useIsCramped } from "./AboveKeyboard";
import { AppText } from "./AppText";
import { BackChevron } from "./BackChevron";
import { Menu } from "./icons";
import { colors } from "./theme";
import { useLang } from "./useLang";

export type ScreenHeaderProps = {
  title: string;
  sub?: string;
  /** A coloured dot before the second line. */
  dot?: string;
  onBack?: () => void;
  /** What the way back is called where it is none. */
  backLabel?: string;
  /** The main screens have the drawer menu in place of a way back. */
  onMenu?: () => void;
  /** Something new waits in the menu. */
  hasNews?: boolean;
  right?: ReactNode;
};

/** The navy bar on top of every screen. */
export function ScreenHeader(props: ScreenHeaderProps) {
  const { title, sub, dot, onBack, backLabel, onMenu, hasNews, right } = props;
  const { t } = useLang();
  const { top } = useSafeAreaInsets();
  const isAside = onMenu !== undefined;
  const words = isAside ? undefined : styles.centred;
  // The ground of the status bar stays: its signs are white.
  if (useIsCramped()) return <View style={[styles.bar, { height: top }]} />;
  return (
    <View style={[styles.bar, { height: HEADER_HEIGHT + top, paddingTop: top }]}>
      <View style={isAside ? styles.menuSlot : styles.slot}>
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
          style={words}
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
              style={[styles.subWords, words]}
            >
              {sub}
            </AppText>
          </View>
        ) : null}
      </View>
      <View style={[isAside ? null : styles.slot, styles.end]}>{right}</View>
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
  // As wide on both sides, so that the title stands in the middle.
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
