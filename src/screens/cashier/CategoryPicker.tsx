import { useMemo } from "react";
import { StyleSheet, TouchableOpacity, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { FAVOURITES } from "../../shop/menu/categories";
import {
  countCartByCategory,
  findDishes,
  type MenuFilter,
  type MenuView,
} from "../../shop/menu/menuView";
import type { OpenBillStore } from "../../shop/orders/createOpenBillStore";
import { AppText } from "../../ui/AppText";
import { ChipRow } from "../../ui/ChoiceChips";
import { ChevronRight } from "../../ui/icons";
import { joinTexts } from "../../ui/joinTexts";
import { colors, radius, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { useOpenBillPart, useTillSettings } from "../order/useOpenBillPart";

type CategoryPickerProps = {
  open: OpenBillStore;
  menu: MenuView | null;
  choice: MenuFilter;
  onChoose: (category: string, sub: string) => void;
};

/**
 * The menu's categories and subcategories, from which the cashier chooses what `DishList` shows.
 */
export function CategoryPicker({ open, menu, choice, onChoose }: CategoryPickerProps) {
  const { t } = useLang();
  const wide = useIsWide();
  const lines = useOpenBillPart(open, (bill) => bill.lines);
  const { taxRate } = useTillSettings();
  const { category, sub } = choice;
  const categories = menu?.categories ?? [];
  const pieces = menu ? countCartByCategory(menu, lines) : new Map<string, number>();
  const { search } = choice;
  const shownCount = useMemo(
    () => (menu ? findDishes(menu, { category, sub, search }).length : 0),
    [menu, category, sub, search],
  );
  const subs = categories.find(({ name }) => name === category)?.subs ?? [];
  return (
    <View style={[styles.categories, wide ? null : styles.phone]}>
      <View style={styles.chips}>
        <ChipRow
          choices={categories.map(({ name }) => name)}
          labelOf={(name) => (name === FAVOURITES ? t("cat_fav") : name)}
          detailOf={(name) =>
            menu ? fillPlaceholders(t("pieceCount"), { n: menu.counts.get(name) ?? 0 }) : ""
          }
          countOf={(name) => (name === FAVOURITES ? 0 : (pieces.get(name) ?? 0))}
          chosen={category}
          onChoose={(name) => onChoose(name, "")}
        />
        {wide ? null : (
          <View pointerEvents="none" style={styles.more}>
            <ChevronRight size={20} color={colors.navy} />
          </View>
        )}
      </View>
      <AppText size={13} color={colors.muted} numberOfLines={1} style={styles.path}>
        {menu
          ? joinTexts([
              joinTexts([category, sub], " › "),
              fillPlaceholders(t("menuCount"), { n: shownCount }),
              fillPlaceholders(t("taxNote"), { r: taxRate }),
            ])
          : ""}
      </AppText>
      {subs.length > 0 ? (
        <View style={styles.subs}>
          {[t("c_all"), ...subs].map((name, index) => {
            const value = index === 0 ? "" : name;
            const isChosen = sub === value;
            return (
              <TouchableOpacity
                key={name}
                accessibilityRole="radio"
                aria-checked={isChosen}
                onPress={() => onChoose(category, isChosen ? "" : value)}
                style={[
                  styles.sub,
                  subs.length > 2 && (wide ? styles.quarter : styles.half),
                  isChosen && styles.chosen,
                ]}
              >
                <AppText weight="semibold" size={15} color={colors.navy}>
                  {name}
                </AppText>
              </TouchableOpacity>
            );
          })}
        </View>
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  categories: { gap: 6, paddingBottom: 6 },
  phone: { paddingHorizontal: 12, paddingBottom: 5 },
  // Keeps the height of the chips while the menu is loading.
  chips: { flexDirection: "row", alignItems: "center", minHeight: 44 },
  more: { width: 20, marginRight: -8, alignItems: "flex-end" },
  path: { minHeight: 16, lineHeight: 16 },
  subs: { flexDirection: "row", flexWrap: "wrap", gap: 8 },
  sub: {
    height: 44,
    paddingHorizontal: 16,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: radius.lg,
    borderWidth: 1,
    borderColor: colors.stroke,
    backgroundColor: colors.card,
  },
  half: { flexBasis: "45%", flexGrow: 1 },
  quarter: { flexBasis: "22%", flexGrow: 1 },
  chosen: { borderColor: colors.navy, backgroundColor: colors.paleBlue },
});
