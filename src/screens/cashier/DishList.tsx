import { useCallback, useDeferredValue, useEffect, useMemo, useRef } from "react";
import { StyleSheet, useWindowDimensions, View } from "react-native";
import type { CatalogueItem } from "../../shop/menu/loadCatalogue";
import { findDishes, type MenuFilter, type MenuView } from "../../shop/menu/menuView";
import type { OpenBillStore } from "../../shop/orders/createOpenBillStore";
import { findLine } from "../../shop/orders/lines";
import { EmptyState } from "../../ui/EmptyState";
import { Utensils } from "../../ui/icons";
import { LoadingPlaceholder } from "../../ui/LoadingPlaceholder";
import { FlatList } from "../../ui/scrolling";
import { colors, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import type { DishRemoval } from "../order/useDishRemoval";
import type { AmountDraft } from "../order/useLineEditor";
import { useOpenBillPart, useTillSettings } from "../order/useOpenBillPart";
import { CARD_HEIGHT, CARD_ROW_HEIGHT, DishCard } from "./DishCard";
import { DishRow } from "./DishRow";

type DishListProps = {
  open: OpenBillStore;
  menu: MenuView | null;
  choice: MenuFilter;
  /** The key of the line whose editor is open. Only phones show the editor in this list. */
  editing: string;
  draft: AmountDraft;
  onEdit: (key: string) => void;
  onSaved: () => void;
  onVoid: (key: string) => void;
  onRestore: (key: string) => void;
  takeOff: DishRemoval["takeOff"];
};

type GridCell = CatalogueItem | { id: string; item: null };

/** From this window width on, there are three dishes in a row. */
const THREE_COLUMNS_WIDTH = 1024;

/**
 * The dishes of the chosen category. If there is a search text, only those that match it. Only rows
 * near the visible part are rendered.
 */
export function DishList(props: DishListProps) {
  const { open, menu, choice, editing, draft, onEdit, onSaved, onVoid, onRestore, takeOff } = props;
  const { t } = useLang();
  const wide = useIsWide();
  const { width } = useWindowDimensions();
  const { sellsSoldOut } = useTillSettings();
  const columns = wide ? (width >= THREE_COLUMNS_WIDTH ? 3 : 2) : 1;

  // The list is filtered with a lower priority, so that typing stays fast.
  const { category, sub, search } = useDeferredValue(choice);
  const dishes = useMemo(
    () => (menu ? findDishes(menu, { category, sub, search }) : []),
    [menu, category, sub, search],
  );
  const cells = useMemo<GridCell[]>(() => {
    const emptyCellCount = (columns - (dishes.length % columns)) % columns;
    return [
      ...dishes,
      ...Array.from({ length: emptyCellCount }, (_, n) => ({ id: `free ${n}`, item: null })),
    ];
  }, [dishes, columns]);

  // Scrolls to the dish whose editor opens. Otherwise the editor could be below the visible part or
  // behind the keyboard.
  const list = useRef<FlatList<GridCell>>(null);
  const editedDish = useOpenBillPart(open, ({ lines }) => findLine(lines, editing)?.id);
  const editedIndex = wide ? -1 : cells.findIndex(({ id }) => id === editedDish);
  useEffect(() => {
    if (editedIndex >= 0) list.current?.scrollToIndex({ index: editedIndex, animated: false });
  }, [editedIndex]);

  const renderItem = useCallback(
    ({ item }: { item: GridCell }) => {
      if ("item" in item) return <View style={styles.free} />;
      const dish = { open, item, sellsSoldOut, onEdit, onRestore };
      return wide ? (
        <DishCard {...dish} />
      ) : (
        <DishRow
          {...dish}
          editing={item.id === editedDish ? editing : ""}
          draft={item.id === editedDish ? draft : null}
          onSaved={onSaved}
          onVoid={onVoid}
          takeOff={takeOff}
        />
      );
    },
    [
      open,
      sellsSoldOut,
      onEdit,
      onSaved,
      onRestore,
      onVoid,
      takeOff,
      wide,
      editing,
      editedDish,
      draft,
    ],
  );

  if (!menu) return <LoadingGrid columns={columns} />;
  return (
    <FlatList
      key={`${columns} ${category} ${sub}`}
      ref={list}
      data={cells}
      renderItem={renderItem}
      keyExtractor={({ id }) => id}
      numColumns={columns}
      columnWrapperStyle={columns > 1 ? styles.gap : undefined}
      getItemLayout={
        columns > 1
          ? (_, index) => ({
              length: CARD_ROW_HEIGHT,
              offset: CARD_ROW_HEIGHT * index,
              index,
            })
          : undefined
      }
      // Without this function, the list would throw an error if the dish's row isn't rendered yet.
      // That is rare, because the cashier has just tapped the dish. The list then doesn't scroll.
      onScrollToIndexFailed={() => {}}
      initialNumToRender={7}
      maxToRenderPerBatch={7}
      windowSize={5}
      // On Android, long lists can crash if rows outside the visible part are removed.
      removeClippedSubviews={false}
      ListEmptyComponent={<EmptyState icon={Utensils} title={t("common.noMatch")} />}
      contentContainerStyle={dishes.length === 0 ? styles.empty : null}
      style={styles.list}
    />
  );
}

/** Grey boxes in place of the dishes while the menu is loading. */
function LoadingGrid({ columns }: { columns: number }) {
  return (
    <View aria-busy style={styles.loading}>
      {Array.from({ length: 5 }, (_, row) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: nothing but places
        <View key={row} style={[styles.gap, styles.loadingRow]}>
          {Array.from({ length: columns }, (__, column) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: nothing but places
            <View key={column} style={styles.free}>
              <LoadingPlaceholder width="100%" height={columns > 1 ? CARD_HEIGHT : 72} />
            </View>
          ))}
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  list: { flex: 1 },
  free: { flex: 1 },
  gap: { gap: 8 },
  empty: { flexGrow: 1 },
  loading: { flex: 1, overflow: "hidden" },
  loadingRow: {
    flexDirection: "row",
    height: CARD_ROW_HEIGHT,
    paddingHorizontal: 1,
    borderColor: colors.line,
  },
});
