import { StyleSheet, TouchableOpacity, View } from "react-native";
import {
  type OnlineOrderRow,
  type OnlineOrderStatus,
  ORDER_STATUSES,
} from "../../shop/onlineOrders/onlineOrder";
import { AppText } from "../../ui/AppText";
import { colors, radius, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { STATUS_LOOKS } from "./orderWords";

type OrderTabsProps = {
  orders: readonly OnlineOrderRow[];
  /** What has come in since the screen was opened. */
  liveCount: number;
  chosen: OnlineOrderStatus;
  onChoose: (status: OnlineOrderStatus) => void;
};

/** How many orders there are of each status. The figure is the tab. */
export function OrderTabs({ orders, liveCount, chosen, onChoose }: OrderTabsProps) {
  const { t } = useLang();
  const box = useIsWide() ? wideBox : phoneBox;
  return (
    <View accessibilityRole="tablist" style={box.row}>
      {ORDER_STATUSES.map((status) => {
        const count = orders.filter((order) => order.status === status).length;
        const label = t(STATUS_LOOKS[status].key);
        const isChosen = status === chosen;
        return (
          <TouchableOpacity
            key={status}
            accessibilityRole="tab"
            accessibilityLabel={`${label} (${count})`}
            aria-selected={isChosen}
            activeOpacity={0.8}
            onPress={() => onChoose(status)}
            style={[box.tab, styles.tab, isChosen && styles.chosen]}
          >
            <Figure count={count} label={label} color={isChosen ? colors.white : colors.navy} />
          </TouchableOpacity>
        );
      })}
      <View style={box.tab}>
        <Figure count={liveCount} label={t("qel_live")} color={colors.navy} />
      </View>
    </View>
  );
}

function Figure({ count, label, color }: { count: number; label: string; color: string }) {
  const wide = useIsWide();
  return (
    <>
      <AppText weight="bold" size={wide ? 28 : 22} color={color} style={!wide && styles.figure}>
        {count}
      </AppText>
      <AppText weight="semibold" size={wide ? 16 : 12} color={color} numberOfLines={1}>
        {label}
      </AppText>
    </>
  );
}

const styles = StyleSheet.create({
  tab: { borderWidth: 1, borderColor: colors.line, backgroundColor: colors.card },
  chosen: { borderColor: colors.navy, backgroundColor: colors.navy },
  figure: { lineHeight: 26 },
});

const wideBox = StyleSheet.create({
  row: { flexDirection: "row", gap: 8, paddingTop: 12, paddingHorizontal: 16 },
  tab: {
    flex: 1,
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "center",
    gap: 10,
    height: 64,
    borderRadius: radius.input,
  },
});

const phoneBox = StyleSheet.create({
  row: { flexDirection: "row", gap: 6, paddingTop: 8, paddingHorizontal: 12 },
  tab: {
    flex: 1,
    alignItems: "center",
    justifyContent: "center",
    height: 60,
    borderRadius: radius.lg,
  },
});
