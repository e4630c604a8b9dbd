import { StyleSheet, View } from "react-native";
import type { OnlineOrderRow } from "../../shop/onlineOrders/onlineOrder";
import { AppButton } from "../../ui/Button";
import { EmptyState } from "../../ui/EmptyState";
import { CloudOff, ShoppingBag } from "../../ui/icons";
import { LoadingPlaceholder } from "../../ui/LoadingPlaceholder";
import { FlatList } from "../../ui/scrolling";
import { colors, radius, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { OrderCard } from "./OrderCard";

type OrderListProps = {
  /** null while the first orders are loading. */
  orders: readonly OnlineOrderRow[] | null;
  /** The name of the chosen status, which is shown if the list is empty. */
  statusName: string;
  /** True if the backend can't be reached, so that new orders may be missing from the list. */
  isCutOff: boolean;
  onRetry: () => void;
  onOpen: (order: OnlineOrderRow) => void;
};

export function OrderList(props: OrderListProps) {
  const { orders, statusName, isCutOff, onRetry, onOpen } = props;
  const { t } = useLang();
  const columns = useIsWide() ? 2 : 1;
  const cellStyle = { width: `${100 / columns}%`, padding: 6 } as const;
  if (orders?.length === 0) {
    return isCutOff ? (
      <EmptyState
        icon={CloudOff}
        title={t("disp_offline_banner")}
        action={
          <AppButton
            variant="secondary"
            fullWidth={false}
            title={t("edc_retry")}
            onPress={onRetry}
            style={styles.retry}
          />
        }
      />
    ) : (
      <EmptyState
        icon={ShoppingBag}
        title={`${t("qel_empty")} ${statusName}`}
        text={t("qel_empty_sub")}
      />
    );
  }
  return (
    <FlatList
      key={columns}
      data={orders}
      numColumns={columns}
      keyExtractor={({ id }) => id}
      ListEmptyComponent={
        <View style={styles.waiting}>
          {["a", "b", "c", "d"].map((key) => (
            <View key={key} style={cellStyle}>
              <View style={styles.shape}>
                <LoadingPlaceholder width="40%" height={16} />
                <LoadingPlaceholder width="60%" height={12} />
                <LoadingPlaceholder width="30%" height={20} />
              </View>
            </View>
          ))}
        </View>
      }
      renderItem={({ item }) => (
        <View style={cellStyle}>
          <OrderCard order={item} onOpen={onOpen} />
        </View>
      )}
      contentContainerStyle={columns > 1 ? styles.wide : styles.phone}
    />
  );
}

const styles = StyleSheet.create({
  phone: { paddingHorizontal: 6, paddingBottom: 6 },
  wide: { paddingHorizontal: 10, paddingBottom: 10 },
  retry: { height: 48, paddingHorizontal: 24 },
  waiting: { flexDirection: "row", flexWrap: "wrap" },
  shape: {
    justifyContent: "center",
    gap: 12,
    height: 168,
    paddingHorizontal: 16,
    borderRadius: radius.xl,
    borderWidth: 1,
    borderColor: colors.line,
    backgroundColor: colors.card,
  },
});
