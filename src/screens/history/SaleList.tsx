import { type ReactElement, useEffect } from "react";
import { FlatList, StyleSheet, View } from "react-native";
import type { HistoryFilter } from "../../shop/history/historyList";
import type { HistoryTxn } from "../../shop/history/historyTxn";
import { AppButton } from "../../ui/Button";
import { EmptyState } from "../../ui/EmptyState";
import { ReceiptText } from "../../ui/icons";
import { LoadingPlaceholder } from "../../ui/LoadingPlaceholder";
import { colors, radius, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { useStateFor } from "../../ui/useStateFor";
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
  const { sales, filter, selectedId, onSelect, onClear, header } = props;
  const wide = useIsWide();
  const noticed = useNoticedSales(sales, filter);
  const lastIndex = (sales?.length ?? 0) - 1;
  return (
    <FlatList
      data={sales ?? []}
      keyExtractor={({ id }) => id}
      initialNumToRender={10}
      windowSize={3}
      keyboardShouldPersistTaps="handled"
      ListHeaderComponent={header}
      ListHeaderComponentStyle={wide && styles.header}
      ListEmptyComponent={sales ? <NoSales onClear={onClear} /> : <LoadingRows />}
      renderItem={({ item, index }) => (
        <View pointerEvents={(noticed[index] ?? item.no) === item.no ? "auto" : "none"}>
          {wide ? (
            <SaleRow
              sale={item}
              isSelected={item.id === selectedId}
              isFirst={index === 0}
              isLast={index === lastIndex}
              onSelect={onSelect}
            />
          ) : (
            <SaleCard sale={item} onSelect={onSelect} />
          )}
        </View>
      )}
      contentContainerStyle={wide ? styles.wideContent : styles.content}
    />
  );
}

/** How long a user needs to notice that a sale has moved, and to stop the finger. */
const NOTICE_MS = 500;

/**
 * Returns the numbers of the sales, in the order that the user has noticed. If another sale has
 * just come to a place, taps there are ignored: they were meant for the sale that was there before.
 * The first sales and those of a new filter accept taps at once, because the user has waited for
 * them.
 */
function useNoticedSales(sales: SaleListProps["sales"], filter: HistoryFilter): readonly string[] {
  // The number and not the id, which changes when an order of the backend is stored on this device.
  const numbers = JSON.stringify(sales?.map(({ no }) => no) ?? []);
  const [noticed, setNoticed] = useStateFor(sales && filter, numbers);
  useEffect(() => {
    const timer = setTimeout(() => setNoticed(numbers), NOTICE_MS);
    return () => clearTimeout(timer);
  }, [numbers, setNoticed]);
  return JSON.parse(noticed);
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
