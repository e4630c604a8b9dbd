import { StyleSheet, TouchableOpacity, View } from "react-native";
import type { OnlineOrderRow } from "../../shop/onlineOrders/onlineOrder";
import { totalsOf } from "../../shop/onlineOrders/orderTotals";
import { AppText } from "../../ui/AppText";
import { ChevronRight } from "../../ui/icons";
import { Money } from "../../ui/Money";
import { StateTag } from "../../ui/StateTag";
import { colors, radius } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { ORDER_STATUS_LOOKS, orderTimeText, orderTypeLabel } from "./orderLabels";

type OrderCardProps = { order: OnlineOrderRow; onOpen: (order: OnlineOrderRow) => void };

export function OrderCard({ order, onOpen }: OrderCardProps) {
  const { t } = useLang();
  const { code, customer, type, time, items, status } = order;
  const { key, tone } = ORDER_STATUS_LOOKS[status];
  const count = items.reduce((sum, { qty }) => sum + qty, 0);
  return (
    <TouchableOpacity accessibilityRole="button" onPress={() => onOpen(order)} style={styles.card}>
      <View style={styles.head}>
        <AppText weight="bold" size={20} style={styles.code}>
          {code}
        </AppText>
        <StateTag tone="plain" text={orderTypeLabel(order, t)} />
        <StateTag tone={tone} text={t(key)} />
      </View>
      <AppText weight="semibold" size={17}>
        {customer}
      </AppText>
      <AppText size={15} color={colors.muted}>
        {`${type} - ${time} - ${count} ${t("hist_items")}`}
      </AppText>
      <AppText size={15} color={colors.muted}>
        {`${t("qel_schedule")}: ${orderTimeText(order, t)}`}
      </AppText>
      <View style={styles.foot}>
        <Money amount={totalsOf(order).grand} weight="bold" size={24} color={colors.navy} />
        <View style={styles.view}>
          <AppText weight="semibold" size={16} color={colors.blueDark}>
            {t("qel_view")}
          </AppText>
          <ChevronRight size={20} color={colors.blueDark} />
        </View>
      </View>
    </TouchableOpacity>
  );
}

const styles = StyleSheet.create({
  card: {
    flexGrow: 1,
    gap: 2,
    padding: 16,
    paddingVertical: 13,
    borderRadius: radius.xl,
    borderWidth: 1,
    borderColor: colors.line,
    backgroundColor: colors.card,
  },
  head: { flexDirection: "row", alignItems: "center", gap: 8 },
  code: { flex: 1, lineHeight: 26 },
  foot: {
    flexGrow: 1,
    flexDirection: "row",
    alignItems: "flex-end",
    justifyContent: "space-between",
    gap: 12,
    marginTop: 8,
  },
  view: { flexDirection: "row", alignItems: "center", gap: 4, paddingBottom: 4 },
});
