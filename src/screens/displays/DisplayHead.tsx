import { useState } from "react";
import { StyleSheet, TouchableOpacity, View } from "react-native";
import { getTerminal } from "../../session/binding";
import { shownNo } from "../../shop/kitchen/ticket";
import { AppText } from "../../ui/AppText";
import { Segments } from "../../ui/ChoiceChips";
import { Menu } from "../../ui/icons";
import { LanguageSwitch } from "../../ui/LanguageSwitch";
import { colors, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { DrawerMenu } from "../home/DrawerMenu";
import { HeldMenu } from "./HeldMenu";

const TABS = ["queue", "order", "success"] as const;
export type DisplayTab = (typeof TABS)[number];
const TAB_KEYS = { queue: "disp_queue", order: "disp_order", success: "disp_success" } as const;

type DisplayHeadProps = {
  tab: DisplayTab;
  /** Of the running order. */
  ticket: string;
  /** Why what is shown may be old. */
  note: string;
  isLow: boolean;
  /** Absent where there is one view alone. */
  onChoose?: (tab: DisplayTab) => void;
};

/** Says whose screen it is and what it shows. Staff find the menu and the other views here. */
export function DisplayHead({ tab, ticket, note, isLow, onChoose }: DisplayHeadProps) {
  const { t } = useLang();
  const wide = useIsWide();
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
        size={wide ? 38 : 20}
        numberOfLines={wide ? 1 : 2}
        style={wide && styles.title}
      >
        {tab === "order" ? order : shop}
      </AppText>
      <AppText size={wide ? 20 : 13} color={colors.muted} numberOfLines={wide ? 1 : 2}>
        {tab !== "order"
          ? t("disp_hero_sub")
          : onChoose
            ? t("disp_running_sub")
            : `${shop} · ${t("disp_running_sub")}`}
      </AppText>
    </>
  );
  const tabs = onChoose ? (
    <View style={wide ? styles.tabsWide : styles.tabs}>
      <Segments
        isOnGround={!wide}
        choices={TABS}
        labelOf={(each) => t(TAB_KEYS[each])}
        chosen={tab}
        onChoose={onChoose}
      />
    </View>
  ) : null;
  return (
    <>
      <View style={[styles.head, wide && { height: isLow ? 92 : 104, paddingHorizontal: 32 }]}>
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
          <HeldMenu style={styles.words}>{words}</HeldMenu>
        )}
        {note && wide ? <Note text={note} /> : null}
        {wide ? tabs : null}
        <LanguageSwitch />
      </View>
      {wide ? null : tabs}
      {note && !wide ? <Note text={note} /> : null}
      <DrawerMenu visible={isMenuOpen} onClose={() => setIsMenuOpen(false)} />
    </>
  );
}

function Note({ text }: { text: string }) {
  const wide = useIsWide();
  return (
    <AppText
      size={wide ? 16 : 12}
      color={colors.muted}
      style={wide ? styles.noteWide : styles.note}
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
    minHeight: 72,
    paddingHorizontal: 16,
    borderBottomWidth: 1,
    borderColor: colors.line,
    backgroundColor: colors.card,
  },
  menu: { width: 44, height: 44, marginLeft: -8, alignItems: "center", justifyContent: "center" },
  words: { flex: 1 },
  title: { lineHeight: 46 },
  tabs: { padding: 12, paddingBottom: 4 },
  tabsWide: { width: 330 },
  note: { paddingHorizontal: 16, paddingVertical: 6 },
  noteWide: { maxWidth: 240, textAlign: "right" },
});
