import { useMemo, useState } from "react";
import { StyleSheet, View } from "react-native";
import type { ManagedDish } from "../../shop/menu/managedMenu";
import { AppButton } from "../../ui/Button";
import { ChipRow } from "../../ui/ChoiceChips";
import { EmptyState } from "../../ui/EmptyState";
import { Utensils } from "../../ui/icons";
import { LoadingPlaceholder } from "../../ui/LoadingPlaceholder";
import { NoticeBand } from "../../ui/NoticeBand";
import { SearchField } from "../../ui/SearchField";
import { FlatList } from "../../ui/scrolling";
import { useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { ScreenWithDrawerMenu } from "../home/ScreenWithDrawerMenu";
import { ManagedDishCard } from "./ManagedDishCard";
import { useManagedMenu } from "./useManagedMenu";

/** The tab with all dishes, even if the merchant has a group of this name. */
const ALL_TAB = "Semua";
const NO_DISHES: readonly ManagedDish[] = [];

/** Lists the branch's dishes. Staff mark dishes as sold out and download missing pictures here. */
export function MenuManagementScreen() {
  const { t } = useLang();
  const wide = useIsWide();
  const menu = useManagedMenu();
  const { stateOf, markSold, download, missPicture } = menu;
  const dishes = menu.dishes ?? NO_DISHES;
  const [tab, setTab] = useState(ALL_TAB);
  const [search, setSearch] = useState("");

  const otherGroup = t("menu.otherGroup");
  const groupOf = (dish: ManagedDish) => dish.group || otherGroup;
  const tabs = useMemo(
    () => [...new Set([ALL_TAB, ...dishes.map(({ group }) => group || otherGroup)])],
    [dishes, otherGroup],
  );
  // The chosen group may be gone after a pull. Then all dishes are shown.
  const chosen = tabs.includes(tab) ? tab : ALL_TAB;
  const wanted = search.trim().toLowerCase();
  const shown = dishes.filter(
    (dish) =>
      (chosen === ALL_TAB || groupOf(dish) === chosen) && dish.name.toLowerCase().includes(wanted),
  );
  const soldOutCount = dishes.filter((dish) => dish.soldOut).length;
  const missingCount = dishes.filter((dish) => stateOf(dish) !== "ok").length;

  const buttons = (
    <View style={styles.buttons}>
      <AppButton disabled size="md" fullWidth={false} title={t("common.add")} style={styles.add} />
      <AppButton
        size="md"
        variant="secondary"
        fullWidth={false}
        disabled={menu.busy}
        title={t("menu.downloadImages")}
        onPress={menu.downloadAll}
        style={!wide && styles.rest}
      />
    </View>
  );
  return (
    <ScreenWithDrawerMenu
      title={t("menu.title")}
      sub={
        menu.dishes
          ? `${soldOutCount} ${t("menu.soldOut")} - ${missingCount} ${t("menu.imgMissing")}`
          : undefined
      }
    >
      <View style={styles.head}>
        <ChipRow
          choices={tabs}
          labelOf={(each) => (each === ALL_TAB ? t("common.all") : each)}
          chosen={chosen}
          onChoose={setTab}
        />
        <View style={styles.tools}>
          <View style={styles.rest}>
            <SearchField label={t("common.searchMenu")} search={search} onSearch={setSearch} />
          </View>
          {wide ? buttons : null}
        </View>
      </View>
      <FlatList
        // A mounted list can't change its number of columns, so the key mounts a new one.
        key={wide ? "wide" : "narrow"}
        numColumns={wide ? 2 : 1}
        data={shown}
        keyExtractor={({ id }) => id}
        initialNumToRender={8}
        windowSize={5}
        columnWrapperStyle={wide ? styles.pair : undefined}
        style={styles.rest}
        contentContainerStyle={styles.cards}
        ListHeaderComponent={
          <View style={styles.intro}>
            {wide ? null : buttons}
            <NoticeBand text={t("menu.readonlyCatalog")} />
          </View>
        }
        ListEmptyComponent={
          menu.dishes ? (
            <EmptyState
              icon={Utensils}
              title={t(dishes.length > 0 ? "common.noMatch" : "menu.emptyCatalog")}
            />
          ) : menu.hasFailed ? (
            <EmptyState icon={Utensils} title={t("shift_db_error")} />
          ) : (
            <LoadingPlaceholder width="100%" height={150} />
          )
        }
        renderItem={({ item }) => (
          <View style={wide ? styles.half : null}>
            <ManagedDishCard
              dish={item}
              group={groupOf(item)}
              imageState={stateOf(item)}
              onMark={markSold}
              onDownload={download}
              onMissing={missPicture}
            />
          </View>
        )}
      />
      {/* Below the list, so that the cards don't move when a message appears. */}
      {menu.message ? (
        <NoticeBand isFlat tone={menu.message.tone} text={t(menu.message.text)} />
      ) : null}
    </ScreenWithDrawerMenu>
  );
}

const styles = StyleSheet.create({
  head: { gap: 8, padding: 12, paddingBottom: 0 },
  tools: { flexDirection: "row", alignItems: "center", gap: 8 },
  rest: { flex: 1 },
  buttons: { flexDirection: "row", gap: 8 },
  add: { minWidth: 110 },
  cards: { flexGrow: 1, gap: 12, padding: 12 },
  intro: { gap: 12 },
  pair: { gap: 12 },
  half: { flex: 1, maxWidth: "50%" },
});
