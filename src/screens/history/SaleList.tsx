import { type ReactElement, useCallback, useEffect, useRef } from "react";
import { StyleSheet, View } from "react-native";
import type { HistoryFilter } from "../../shop/history/historyList";
import type { HistoryTxn } from "../../shop/history/historyTxn";
import { AppButton } from "../../ui/Button";
import { EmptyState } from "../../ui/EmptyState";
import { ReceiptText } from "../../ui/icons";
import { LoadingPlaceholder } from "../../ui/LoadingPlaceholder";
import { FlatList } from "../../ui/scrolling";
import { colors, radius, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { SaleCard } from "./SaleCard";
import { SaleRow } from "./SaleRow";

type SaleListProps = {
  /** null while the sales are being read. */
  sales: readonly HistoryTxn[] | null;
  /** The filter that the sales match. */
  filter: HistoryFilter;
  selectedId: string | undefined;
  onSelect: (sale: HistoryTxn) => void;
  /** Clears the filter, so that all sales are listed; undefined if no filter is set. */
  onClear: (() => void) | undefined;
  /** Shown above the list, and scrolls with it. */
  header: ReactElement;
};

export function SaleList(props: SaleListProps) {
  const { sales, selectedId, onClear, header } = props;
  const wide = useIsWide();
  const select = useSelectUnlessMoved(props);
  const lastIndex = (sales?.length ?? 0) - 1;
  return (
    <FlatList
      data={sales ?? []}
      keyExtractor={({ id }) => id}
      initialNumToRender={10}
      windowSize={3}
      ListHeaderComponent={header}
      ListHeaderComponentStyle={wide && styles.header}
      ListEmptyComponent={sales ? <NoSales onClear={onClear} /> : <LoadingRows />}
      renderItem={({ item, index }) =>
        wide ? (
          <SaleRow
            sale={item}
            isSelected={item.id === selectedId}
            isFirst={index === 0}
            isLast={index === lastIndex}
            onSelect={select}
          />
        ) : (
          <SaleCard sale={item} onSelect={select} />
        )
      }
      contentContainerStyle={wide ? styles.wideContent : styles.content}
    />
  );
}

/** How long a user needs to notice that a sale has moved, and to stop the finger. */
const NOTICE_MS = 500;

/**
 * Returns an `onSelect` that ignores taps on a sale that has just moved to the place of another
 * one: they were meant for that other sale. The first sales and those of a new filter accept taps
 * at once, because the user has waited for them.
 */
function useSelectUnlessMoved({ sales, filter, onSelect }: SaleListProps): typeof onSelect {
  const listed = useRef({ filter, places: [] as { no: string; ignoredUntil: number }[] });
  useEffect(() => {
    const before = listed.current.filter === filter ? listed.current.places : [];
    const places = (sales ?? []).map(({ no }, index) => {
      const place = before[index];
      if (place?.no === no) return place;
      return { no, ignoredUntil: place ? performance.now() + NOTICE_MS : 0 };
    });
    listed.current = { filter, places };
  }, [sales, filter]);
  return useCallback(
    (sale) => {
      const place = listed.current.places.find(({ no }) => no === sale.no);
      if (!place || performance.now() >= place.ignoredUntil) onSelect(sale);
    },
    [onSelect],
  );
}

function NoSales({ onClear }: Pick<SaleListProps, "onClear">) {
  const { t } = useLang();
  const clear = onClear ? (
    <AppButton
      variant="secondary"
      fullWidth={false}
      title={t("hist_clear")}
      onPress={onClear}
      style={styles.clear}
    />
  ) : null;
  return (
    <View style={styles.empty}>
      <EmptyState
        icon={ReceiptText}
        title={t("hist_empty")}
        text={t("hist_empty_sub")}
        action={clear}
      />
    </View>
  );
}

function LoadingRows() {
  const wide = useIsWide();
  return ["a", "b", "c", "d"].map((key) => (
    <View key={key} style={[styles.waiting, { height: wide ? 64 : 168 }]}>
      <LoadingPlaceholder width="40%" height={12} />
      <LoadingPlaceholder width="70%" height={12} />
      {wide ? null : <LoadingPlaceholder width="60%" height={12} />}
    </View>
  ));
}

const styles = StyleSheet.create({
  content: { flexGrow: 1, padding: 12, paddingTop: 0 },
  wideContent: { flexGrow: 1, padding: 16, paddingTop: 0 },
  header: { marginBottom: 8 },
  empty: { flexGrow: 1, minHeight: 280 },
  clear: { height: 48, paddingHorizontal: 24 },
  waiting: {
    justifyContent: "center",
    gap: 8,
    marginTop: 8,
    paddingHorizontal: 16,
    borderRadius: radius.xl,
    borderWidth: 1,
    borderColor: colors.line,
    backgroundColor: colors.card,
  },
});
