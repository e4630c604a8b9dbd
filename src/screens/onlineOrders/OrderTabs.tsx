import { StyleSheet, TouchableOpacity, View } from "react-native";
import {
  type OnlineOrderRow,
  type OnlineOrderStatus,
  ORDER_STATUSES,
} from "../../shop/onlineOrders/onlineOrder";
import { AppText } from "../../ui/AppText";
import { colors, radius, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { ORDER_STATUS_LOOKS } from "./orderLabels";

type OrderTabsProps = {
  orders: readonly OnlineOrderRow[];
  /** How many new orders were announced by live messages since the screen was opened. */
  liveCount: number;
  /**
   * False until the orders are loaded, and while the backend can't be reached. Tabs then show a
   * dash instead of 0.
   */
  isCertain: boolean;
  chosen: OnlineOrderStatus;
  onChoose: (status: OnlineOrderStatus) => void;
};

/**
 * One tab for each status, with the number of its orders, whatever kind and day the list shows.
 * Beside the tabs, a number shows how many new orders live messages have announced.
 */
export function OrderTabs(props: OrderTabsProps) {
  const { orders, liveCount, isCertain, chosen, onChoose } = props;
  const { t } = useLang();
  const boxStyle = useIsWide() ? wideBox : phoneBox;
  const isKnown = (count: number) => isCertain || count > 0;
  return (
    <View accessibilityRole="tablist" style={boxStyle.row}>
      {ORDER_STATUSES.map((status) => {
        const count = orders.filter((order) => order.status === status).length;
        const label = t(ORDER_STATUS_LOOKS[status].key);
        const isChosen = status === chosen;
        return (
          <TouchableOpacity
            key={status}
            accessibilityRole="tab"
            accessibilityLabel={isKnown(count) ? `${label} (${count})` : label}
            aria-selected={isChosen}
            activeOpacity={0.8}
            onPress={() => onChoose(status)}
            style={[boxStyle.tab, styles.tab, isChosen && styles.chosen]}
          >
            <TabCount
              count={isKnown(count) ? count : null}
              label={label}
              color={isChosen ? colors.white : colors.navy}
            />
          </TouchableOpacity>
        );
      })}
      <View style={boxStyle.tab}>
        <TabCount
          count={isKnown(liveCount) ? liveCount : null}
          label={t("qel_live")}
          color={colors.navy}
        />
      </View>
    </View>
  );
}

/** `count` is null if it isn't known. */
type TabCountProps = { count: number | null; label: string; color: string };

function TabCount({ count, label, color }: TabCountProps) {
  const wide = useIsWide();
  return (
    <>
      <AppText weight="bold" size={wide ? 28 : 22} color={color} style={!wide && styles.figure}>
        {count ?? "–"}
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
