import { useState } from "react";
import { StyleSheet, TouchableOpacity, View } from "react-native";
import { getTerminal } from "../../session/binding";
import { shownNo } from "../../shop/kitchen/ticket";
import { AppText } from "../../ui/AppText";
import { SegmentedControl } from "../../ui/ChoiceChips";
import { Menu } from "../../ui/icons";
import { LanguageSwitch } from "../../ui/LanguageSwitch";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { DrawerMenu } from "../home/DrawerMenu";
import { LongPressMenu } from "./LongPressMenu";
import { useWallLayout } from "./useWallLayout";

const TABS = ["queue", "order", "success"] as const;
export type DisplayTab = (typeof TABS)[number];
const TAB_KEYS = { queue: "disp_queue", order: "disp_order", success: "disp_success" } as const;

type DisplayHeadProps = {
  tab: DisplayTab;
  /** The number of the shown order; empty if no order is shown, or if it has no number yet. */
  ticket: string;
  /**
   * A line in small letters, for example that the shown data are outdated. Not shown if it is
   * empty.
   */
  note: string;
  isLow: boolean;
  /**
   * Called when the user chooses a tab. Without it, there are no tabs, and the app's menu opens on
   * a long press of the title.
   */
  onChoose?: (tab: DisplayTab) => void;
};

/**
 * The head of a customer display. With `onChoose`, it also has a menu button and a tab for each
 * view.
 */
export function DisplayHead({ tab, ticket, note, isLow, onChoose }: DisplayHeadProps) {
  const { t } = useLang();
  const { isUpright, size } = useWallLayout();
  const [isMenuOpen, setIsMenuOpen] = useState(false);
  const shop = getTerminal().branchName.trim() || t("disp_shop");
  const order = [t("disp_running_title_base"), ticket && shownNo({ no: ticket })]
    .filter(Boolean)
    .join(" - ");
  const words = (
    <>
      <AppText
        accessibilityRole="header"
        weight="bold"
        size={size(38, 20)}
        numberOfLines={2}
        style={{ lineHeight: size(46, 26) }}
      >
        {tab === "order" ? order : shop}
      </AppText>
      <AppText size={size(20, 13)} color={colors.muted} numberOfLines={2}>
        {tab !== "order"
          ? t("disp_hero_sub")
          : onChoose
            ? t("disp_running_sub")
            : `${shop} · ${t("disp_running_sub")}`}
      </AppText>
    </>
  );
  const tabs = onChoose ? (
    <View style={isUpright ? styles.tabs : { width: size(330, 240) }}>
      <SegmentedControl
        isOnGround={isUpright}
        choices={TABS}
        labelOf={(each) => t(TAB_KEYS[each])}
        chosen={tab}
        onChoose={onChoose}
      />
    </View>
  ) : null;
  return (
    <>
      <View
        style={[
          styles.head,
          {
            minHeight: size(isLow ? 92 : 104, 72),
            paddingVertical: size(8, 0),
            paddingHorizontal: size(32, 16),
          },
        ]}
      >
        {onChoose ? (
          <TouchableOpacity
            accessibilityRole="button"
            accessibilityLabel={t("action_open_menu")}
            onPress={() => setIsMenuOpen(true)}
            style={styles.menu}
          >
            <Menu size={28} color={colors.navy} />
          </TouchableOpacity>
        ) : null}
        {onChoose ? (
          <View style={styles.words}>{words}</View>
        ) : (
          <LongPressMenu style={styles.words}>{words}</LongPressMenu>
        )}
        {note && !isUpright ? <Note text={note} /> : null}
        {isUpright ? null : tabs}
        <LanguageSwitch />
      </View>
      {isUpright ? tabs : null}
      {note && isUpright ? <Note text={note} /> : null}
      <DrawerMenu visible={isMenuOpen} onClose={() => setIsMenuOpen(false)} />
    </>
  );
}

function Note({ text }: { text: string }) {
  const { isUpright, size } = useWallLayout();
  return (
    <AppText
      size={size(16, 12)}
      color={colors.muted}
      style={isUpright ? styles.note : { maxWidth: size(240, 120), textAlign: "right" }}
    >
      {text}
    </AppText>
  );
}

const styles = StyleSheet.create({
  head: {
    flexDirection: "row",
    alignItems: "center",
    gap: 16,
    borderBottomWidth: 1,
    borderColor: colors.line,
    backgroundColor: colors.card,
  },
  menu: { width: 44, height: 44, marginLeft: -8, alignItems: "center", justifyContent: "center" },
  words: { flex: 1 },
  tabs: { padding: 12, paddingBottom: 4 },
  note: { paddingHorizontal: 16, paddingVertical: 6 },
});
