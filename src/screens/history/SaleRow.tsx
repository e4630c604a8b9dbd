import { memo } from "react";
import { StyleSheet, TouchableOpacity, View } from "react-native";
import { billNoOf, type HistoryTxn, paymentLabel } from "../../shop/history/historyTxn";
import { AppText } from "../../ui/AppText";
import { Money } from "../../ui/Money";
import { colors, radius, useHasWideContent } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { SaleTag } from "./SaleTag";

type SaleRowProps = {
  sale: HistoryTxn;
  isSelected: boolean;
  isFirst: boolean;
  isLast: boolean;
  onSelect: (sale: HistoryTxn) => void;
};

/**
 * The last characters of a sale's number. They are enough to tell sales apart if there is little
 * room.
 */
const shortenNumber = (number: string) => number.slice(-9);

/** A sale in the list on a tablet. All rows are in one card. */
export const SaleRow = memo(function SaleRow(props: SaleRowProps) {
  const { sale, isSelected, isFirst, isLast, onSelect } = props;
  const { t } = useLang();
  const { no, date, time, total } = sale;
  const hasRoom = useHasWideContent();
  const formatNumber = hasRoom ? (number: string) => number : shortenNumber;
  return (
    <TouchableOpacity
      accessibilityRole="button"
      aria-selected={isSelected}
      activeOpacity={0.8}
      onPress={() => onSelect(sale)}
      style={[
        styles.row,
        isFirst && styles.first,
        isLast && styles.last,
        isSelected && styles.selected,
      ]}
    >
      {isSelected ? <View style={styles.bar} /> : null}
      <View style={styles.when}>
        <AppText weight="bold" size={16}>
          {time || "-"}
        </AppText>
        <AppText size={13} color={colors.muted}>
          {date}
        </AppText>
      </View>
      <View style={styles.numbers}>
        <View style={styles.number}>
          {hasRoom ? (
            <AppText size={15} numberOfLines={1} style={styles.label}>
              {`${t("hist_col_trxno")}:`}
            </AppText>
          ) : null}
          <AppText
            weight="semibold"
            size={15}
            numberOfLines={1}
            ellipsizeMode="head"
            style={styles.whole}
          >
            {formatNumber(no)}
          </AppText>
        </View>
        <AppText size={13} color={colors.muted} numberOfLines={1}>
          {`${t("hist_col_billno")}: ${formatNumber(billNoOf(sale))}`}
        </AppText>
      </View>
      <SaleTag sale={sale} />
      <View style={styles.sum}>
        <Money amount={total} weight="semibold" size={18} />
        <AppText size={13} color={colors.muted} numberOfLines={1}>
          {paymentLabel(sale)}
        </AppText>
      </View>
    </TouchableOpacity>
  );
});

const styles = StyleSheet.create({
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 8,
    height: 64,
    paddingHorizontal: 16,
    overflow: "hidden",
    borderWidth: 1,
    borderTopWidth: 0,
    borderColor: colors.line,
    backgroundColor: colors.card,
  },
  first: { borderTopWidth: 1, borderTopLeftRadius: radius.xl, borderTopRightRadius: radius.xl },
  last: { borderBottomLeftRadius: radius.xl, borderBottomRightRadius: radius.xl },
  selected: { backgroundColor: colors.paleBlue },
  bar: { position: "absolute", left: 0, top: 0, bottom: 0, width: 4, backgroundColor: colors.navy },
  when: { width: 80, gap: 2 },
  numbers: { flex: 1, gap: 2 },
  number: { flexDirection: "row", gap: 4 },
  label: { flexShrink: 1 },
  whole: { flexShrink: 0 },
  sum: { minWidth: 112, alignItems: "flex-end" },
});
