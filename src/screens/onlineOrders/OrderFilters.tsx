import { StyleSheet, View } from "react-native";
import type { TextKey } from "../../base/i18n/lookup";
import {
  ORDER_DAY_FILTERS,
  ORDER_TYPE_FILTERS,
  type OrderFilter,
} from "../../shop/onlineOrders/orderFilter";
import { ChoiceChips } from "../../ui/ChoiceChips";
import { ScrollView } from "../../ui/scrolling";
import { colors, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

export const ORDER_DAY_TEXT_KEYS = {
  today: "qel_today",
  yesterday: "qel_yesterday",
  week: "qel_7days",
} as const satisfies Record<OrderFilter["day"], TextKey>;

const TYPE_KEYS = {
  Semua: "qel_all",
  Diantar: "qel_delivery",
  "Ambil Sendiri": "qel_pickup",
} as const satisfies Record<OrderFilter["type"], TextKey>;

type OrderFiltersProps = { filter: OrderFilter; onChange: (filter: OrderFilter) => void };

/** Lets the cashier choose which orders are listed: by kind (delivery or pickup) and by day. */
export function OrderFilters({ filter, onChange }: OrderFiltersProps) {
  const { t } = useLang();
  const wide = useIsWide();
  return (
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={false}
      style={styles.row}
      contentContainerStyle={[styles.content, wide && styles.wide]}
    >
      <ChoiceChips
        choices={ORDER_TYPE_FILTERS}
        labelOf={(type) => t(TYPE_KEYS[type])}
        chosen={filter.type}
        onChoose={(type) => onChange({ ...filter, type })}
      />
      <View style={styles.line} />
      <ChoiceChips
        choices={ORDER_DAY_FILTERS}
        labelOf={(day) => t(ORDER_DAY_TEXT_KEYS[day])}
        chosen={filter.day}
        onChoose={(day) => onChange({ ...filter, day })}
      />
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  row: { flexGrow: 0 },
  content: { alignItems: "center", gap: 8, paddingHorizontal: 8 },
  wide: { gap: 16, paddingHorizontal: 16 },
  line: { width: 1, height: 28, backgroundColor: colors.stroke },
});
