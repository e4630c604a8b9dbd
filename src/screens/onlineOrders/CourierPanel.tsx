import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { describeDelivery, orderCourier } from "../../shop/onlineOrders/courier";
import type { OnlineOrderRow } from "../../shop/onlineOrders/onlineOrder";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { colors, radius } from "../../ui/theme";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";
import { orderTimeText } from "./orderLabels";

/**
 * Asks the delivery service for the state of the order's delivery, or orders a courier. Shows the
 * service's answer.
 */
export function CourierPanel({ order }: { order: OnlineOrderRow }) {
  const { t } = useLang();
  const [isBusy, run] = useBusy();
  const [message, setMessage] = useState("");
  const sendRequest = (request: typeof describeDelivery) =>
    run(async () => {
      setMessage("");
      setMessage(await request(order.code));
    });
  const buttonProps = {
    variant: "secondary",
    size: "md",
    fullWidth: false,
    disabled: isBusy,
    style: styles.button,
  } as const;
  return (
    <View style={styles.box}>
      <View style={styles.head}>
        <AppText weight="bold" size={15}>
          {t("dlv_title")}
        </AppText>
        <AppText weight="bold" size={15}>
          {orderTimeText(order, t)}
        </AppText>
      </View>
      <AppText size={14} color={colors.muted}>
        {t("dlv_search_hint")}
      </AppText>
      {message ? (
        <AppText accessibilityLiveRegion="polite" weight="semibold" size={14}>
          {message}
        </AppText>
      ) : null}
      <View style={styles.buttons}>
        <AppButton
          {...buttonProps}
          title={t("dlv_search")}
          onPress={() => sendRequest(describeDelivery)}
        />
        <AppButton
          {...buttonProps}
          title={t("dlv_schedule")}
          onPress={() => sendRequest(orderCourier)}
        />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  box: {
    gap: 4,
    padding: 14,
    paddingVertical: 12,
    borderRadius: radius.lg,
    backgroundColor: colors.bg,
  },
  head: { flexDirection: "row", justifyContent: "space-between", gap: 12 },
  buttons: { flexDirection: "row", gap: 8, marginTop: 6 },
  button: { flex: 1, height: 48, paddingHorizontal: 6 },
});
