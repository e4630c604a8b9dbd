import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { matchesOrderFilter, type OrderFilter } from "../../shop/onlineOrders/orderFilter";
import { useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { useIsBackendCutOff } from "../displays/useBackendReach";
import { ScreenWithDrawerMenu } from "../home/ScreenWithDrawerMenu";
import { ORDER_DAY_TEXT_KEYS, OrderFilters } from "./OrderFilters";
import { OrderList } from "./OrderList";
import { OrderNewsBand } from "./OrderNewsBand";
import { OrderSheet } from "./OrderSheet";
import { OrderTabs } from "./OrderTabs";
import { ORDER_STATUS_LOOKS } from "./orderLabels";
import { useOnlineOrders } from "./useOnlineOrders";

/**
 * Lists the orders that guests place online. The cashier accepts, completes or rejects them here.
 */
export function QelOrderScreen() {
  const { t } = useLang();
  const wide = useIsWide();
  const isOffline = useIsBackendCutOff();
  const { orders, open, show, decide, hasFailed, liveCount, load, news } = useOnlineOrders();
  const [filter, setFilter] = useState<OrderFilter>({
    status: "Baru",
    type: "Semua",
    day: "today",
  });

  const isCutOff = isOffline || hasFailed;
  const shown = orders?.filter((order) => matchesOrderFilter(order, filter)) ?? null;
  const newCount = (orders ?? []).filter(({ status }) => status === "Baru").length;
  // Without the backend's answer there may be orders that aren't listed. So the title doesn't say
  // "0".
  const isCertain = orders !== null && !isCutOff;
  const countText = (count: number, unit: string) => (isCertain || count > 0) && `${count} ${unit}`;
  return (
    <ScreenWithDrawerMenu
      title={t("qel_title")}
      sub={[
        t(ORDER_DAY_TEXT_KEYS[filter.day]),
        countText(shown?.length ?? 0, "order"),
        countText(newCount, t("qel_new_badge")),
      ]
        .filter(Boolean)
        .join(" - ")}
    >
      <OrderTabs
        orders={orders ?? []}
        liveCount={liveCount}
        isCertain={isCertain}
        chosen={filter.status}
        onChoose={(status) => setFilter({ ...filter, status })}
      />
      <View style={wide ? styles.barWide : styles.bar}>
        <OrderFilters filter={filter} onChange={setFilter} />
        <View style={wide ? styles.newsWide : styles.news}>
          <OrderNewsBand news={news} isCutOff={isCutOff && shown?.length !== 0} onRetry={load} />
        </View>
      </View>
      <OrderList
        orders={shown}
        statusName={t(ORDER_STATUS_LOOKS[filter.status].key)}
        isCutOff={isCutOff}
        onRetry={load}
        onOpen={show}
      />
      {open ? (
        <OrderSheet
          order={open}
          refusal={news && "refusedId" in news && news.refusedId === open.id ? news : null}
          onDecide={decide}
          onClose={() => show(null)}
        />
      ) : null}
    </ScreenWithDrawerMenu>
  );
}

const styles = StyleSheet.create({
  bar: { paddingTop: 8 },
  barWide: { flexDirection: "row", alignItems: "center", minHeight: 68 },
  // Keeps the band's space free while there is no news. Otherwise the order cards would move when
  // the band appears, just before a tap.
  news: { justifyContent: "center", minHeight: 48, paddingHorizontal: 12 },
  newsWide: { flex: 1, maxWidth: 416, marginLeft: "auto", paddingRight: 16 },
});
