import { memo } from "react";
import { StyleSheet, TouchableOpacity, View } from "react-native";
import { billNoOf, type HistoryTxn, paymentLabel } from "../../shop/history/historyTxn";
import { AppText } from "../../ui/AppText";
import { Money } from "../../ui/Money";
import { colors, radius } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { SaleTag } from "./SaleTag";

type SaleCardProps = { sale: HistoryTxn; onSelect: (sale: HistoryTxn) => void };

/** A sale in the list on a phone. */
export const SaleCard = memo(function SaleCard({ sale, onSelect }: SaleCardProps) {
  const { t } = useLang();
  const { no, date, time, cashier, total } = sale;
  return (
    <TouchableOpacity accessibilityRole="button" onPress={() => onSelect(sale)} style={styles.card}>
      <View style={styles.ends}>
        <View>
          <Label text={t("hist_col_date")} />
          <AppText weight="semibold" style={styles.value}>{`${date} ${time}`}</AppText>
        </View>
        <View style={styles.end}>
          <Label text={t("hist_col_extra")} />
          <AppText weight="semibold" numberOfLines={1} style={styles.value}>
            {cashier}
          </AppText>
        </View>
      </View>
      <View style={styles.rows}>
        <Row label={t("hist_col_trxno")} value={no} />
        <Row label={t("hist_col_billno")} value={billNoOf(sale)} />
        <Row label={t("hist_col_pay")} value={paymentLabel(sale)} />
      </View>
      <View style={[styles.ends, styles.low]}>
        <View style={styles.state}>
          <Label text={t("hist_col_status")} />
          <SaleTag sale={sale} />
        </View>
        <View style={styles.end}>
          <Label text={t("hist_col_total")} />
          <Money amount={total} weight="bold" size={20} style={styles.total} />
        </View>
      </View>
    </TouchableOpacity>
  );
});

function Label({ text }: { text: string }) {
  return (
    <AppText size={12} color={colors.muted} style={styles.label}>
      {text}
    </AppText>
  );
}

function Row({ label, value }: { label: string; value: string }) {
  return (
    <View style={styles.row}>
      <AppText size={12} color={colors.muted} numberOfLines={1} style={styles.name}>
        {label}
      </AppText>
      <AppText size={12} style={styles.fact}>
        {value}
      </AppText>
    </View>
  );
}

const styles = StyleSheet.create({
  card: {
    gap: 4,
    marginTop: 8,
    padding: 12,
    borderRadius: radius.xl,
    borderWidth: 1,
    borderColor: colors.line,
    backgroundColor: colors.card,
  },
  ends: { flexDirection: "row", justifyContent: "space-between", gap: 12 },
  end: { flexShrink: 1, alignItems: "flex-end" },
  low: { alignItems: "flex-end" },
  state: { alignItems: "flex-start", gap: 2 },
  label: { lineHeight: 16 },
  value: { lineHeight: 17 },
  rows: { gap: 1 },
  row: { flexDirection: "row", alignItems: "center", gap: 8 },
  name: { flex: 1 },
  // Numbers of sales differ only at the end, so they aren't cut off.
  fact: { lineHeight: 17 },
  total: { lineHeight: 26 },
});
