import { useMemo } from "react";
import { StyleSheet, View } from "react-native";
import { stockWarning } from "../../shop/stock/stockRules";
import { EmptyState } from "../../ui/EmptyState";
import { ErrorRow } from "../../ui/ErrorRow";
import { Utensils } from "../../ui/icons";
import { LoadingPlaceholder } from "../../ui/LoadingPlaceholder";
import { SearchField } from "../../ui/SearchField";
import { FlatList } from "../../ui/scrolling";
import { useLang } from "../../ui/useLang";
import { StockCard } from "./StockCard";
import type { StockScreenData, useStock } from "./useStock";

type StockListProps = {
  /** null until it has been read. */
  stock: StockScreenData | null;
  hasFailed: boolean;
  search: string;
  onSearch: (text: string) => void;
  onStep: ReturnType<typeof useStock>["step"];
  onFlip: ReturnType<typeof useStock>["flip"];
};

export function StockList(props: StockListProps) {
  const { stock, hasFailed, search, onSearch, onStep, onFlip } = props;
  const { t } = useLang();
  const items = stock?.items;
  const shown = useMemo(() => {
    const wanted = search.trim().toLowerCase();
    return items?.filter(({ name, group }) =>
      [name, group].some((text) => text.toLowerCase().includes(wanted)),
    );
  }, [items, search]);
  return (
    <View style={styles.column}>
      <View style={styles.head}>
        <SearchField label={t("common.searchMenu")} search={search} onSearch={onSearch} />
        {hasFailed ? <ErrorRow text={t("shift_db_error")} /> : null}
      </View>
      {stock && shown ? (
        <FlatList
          data={shown}
          keyExtractor={({ id }) => id}
          initialNumToRender={8}
          windowSize={5}
          contentContainerStyle={styles.cards}
          ListEmptyComponent={
            <EmptyState
              icon={Utensils}
              title={t(stock.items.length > 0 ? "common.noMatch" : "menu.emptyCatalog")}
            />
          }
          renderItem={({ item }) => (
            <StockCard
              item={item}
              mark={stockWarning(item, stock.options)}
              onStep={onStep}
              onFlip={onFlip}
            />
          )}
        />
      ) : (
        <View style={styles.cards}>
          {[1, 2, 3].map((card) => (
            <LoadingPlaceholder key={card} width="100%" height={114} />
          ))}
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  column: { flex: 1 },
  head: { gap: 8, padding: 12, paddingBottom: 0 },
  cards: { flexGrow: 1, gap: 8, padding: 12 },
});
