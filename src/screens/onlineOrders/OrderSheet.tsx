import { useIsFocused } from "@react-navigation/native";
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import type { OnlineOrderRow } from "../../shop/onlineOrders/onlineOrder";
import { qelReceipt, totalsOf } from "../../shop/onlineOrders/orderTotals";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { Foot } from "../../ui/Foot";
import { Sheet } from "../../ui/Sheet";
import { StateTag } from "../../ui/StateTag";
import { ScrollView } from "../../ui/scrolling";
import { TextLink } from "../../ui/TextLink";
import { colors, useIsWide } from "../../ui/theme";
import { SECOND_TAP_MS, useIsSettled } from "../../ui/useIsSettled";
import { useLang } from "../../ui/useLang";
import { openRoute } from "../navigation";
import { CourierPanel } from "./CourierPanel";
import { OrderDishes } from "./OrderDishes";
import { OrderNewsBand } from "./OrderNewsBand";
import { ORDER_STATUS_LOOKS, orderTimeText, orderTypeLabel } from "./orderLabels";
import { RejectOrderDialog } from "./RejectOrderDialog";
import type { DecideOrder, OrderNews } from "./useOnlineOrders";

type OrderSheetProps = {
  order: OnlineOrderRow;
  /** The backend's refusal of the last decision about this order; null if it didn't refuse. */
  refusal: OrderNews | null;
  onDecide: DecideOrder;
  onClose: () => void;
};

/** Shows one online order. The cashier accepts, rejects, completes or prints it here. */
export function OrderSheet({ order, refusal, onDecide, onClose }: OrderSheetProps) {
  const { t } = useLang();
  const wide = useIsWide();
  // A sheet covers all screens. So this one is hidden while another screen is open.
  const isFocused = useIsFocused();
  const [isRejecting, setIsRejecting] = useState(false);
  const { code, customer, phone, type, time, status, rejectReason } = order;
  // Ignores taps for a moment after the status has changed. A second tap on "Accept" would
  // otherwise hit "Complete", and the guest would be called before the food is ready.
  const isSettled = useIsSettled(status, status, SECOND_TAP_MS);
  if (!isFocused) return null;

  const print = () => {
    onClose();
    openRoute("Receipt", qelReceipt(order));
  };
  const smallButton = { fullWidth: false, style: styles.small } as const;
  const largeButton = { size: "xl", fullWidth: false, style: styles.large } as const;
  const buttons = {
    Baru: (
      <>
        <AppButton
          {...smallButton}
          variant="danger"
          title={t("qel_reject")}
          onPress={() => setIsRejecting(true)}
        />
        <AppButton
          {...largeButton}
          title={t("qel_accept")}
          onPress={() => onDecide(order, "Diproses")}
        />
      </>
    ),
    Diproses: (
      <>
        <AppButton {...smallButton} variant="onNavy" title={t("c_print")} onPress={print} />
        <AppButton
          {...largeButton}
          title={t("qel_complete")}
          onPress={() => onDecide(order, "Selesai")}
        />
      </>
    ),
  };
  const ended = (
    <>
      <AppButton {...largeButton} variant="onNavy" title={t("c_close")} onPress={onClose} />
      <AppButton {...largeButton} variant="onNavy" title={t("c_print")} onPress={print} />
    </>
  );
  const { key, tone } = ORDER_STATUS_LOOKS[status];
  return (
    <>
      <Sheet place="middle" title={t("qel_detail")} isHeld={status === "Baru"} onClose={onClose}>
        <ScrollView style={styles.scroll} contentContainerStyle={wide ? styles.wide : styles.phone}>
          <AppText size={15} color={colors.muted}>
            {t("qel_detail")}
          </AppText>
          <View style={styles.head}>
            <AppText accessibilityRole="header" weight="bold" size={26} style={styles.code}>
              {code}
            </AppText>
            <StateTag tone={tone} text={t(key)} />
            {status === "Diproses" ? (
              <TextLink
                title={t("c_close")}
                color={colors.blueDark}
                onPress={onClose}
                style={styles.close}
              />
            ) : null}
          </View>
          <AppText weight="semibold" size={17}>{`${customer} - ${phone}`}</AppText>
          <AppText size={16}>{`${type} (${orderTypeLabel(order, t)}) - ${time}`}</AppText>
          <AppText size={16}>{`${t("qel_schedule")}: ${orderTimeText(order, t)}`}</AppText>
          {status === "Batal" ? (
            <AppText weight="semibold" size={16} color={colors.red}>
              {[t("qel_rejected_note"), rejectReason].filter(Boolean).join(" - ")}
            </AppText>
          ) : null}
          <View style={[styles.body, wide && styles.columns]}>
            <View style={wide && styles.dishes}>
              <OrderDishes order={order} />
            </View>
            {type === "Diantar" ? (
              <View style={wide && styles.courier}>
                <CourierPanel order={order} />
              </View>
            ) : null}
          </View>
        </ScrollView>
        {refusal ? <OrderNewsBand news={refusal} /> : null}
        <Foot label={t("qel_grand")} amount={totalsOf(order).grand}>
          <View pointerEvents={isSettled ? "auto" : "none"} style={styles.buttons}>
            {status === "Baru" || status === "Diproses" ? buttons[status] : ended}
          </View>
        </Foot>
      </Sheet>
      {isRejecting && status === "Baru" ? (
        <RejectOrderDialog
          code={code}
          onClose={() => setIsRejecting(false)}
          onReject={(reason) => {
            setIsRejecting(false);
            onDecide(order, "Batal", reason);
          }}
        />
      ) : null}
    </>
  );
}

const styles = StyleSheet.create({
  scroll: { flexGrow: 0, flexShrink: 1 },
  phone: { gap: 3, padding: 16 },
  wide: { gap: 3, padding: 24, paddingTop: 16 },
  head: { flexDirection: "row", alignItems: "center", gap: 12, minHeight: 32 },
  code: { flex: 1, lineHeight: 32 },
  // Keeps the sheet as high as it was before the order was accepted.
  close: { marginVertical: -6 },
  body: { gap: 12, marginTop: 8 },
  columns: { flexDirection: "row", gap: 24 },
  dishes: { flex: 1 },
  courier: { width: 300 },
  buttons: { flexDirection: "row", gap: 8 },
  small: { width: 120, height: 64 },
  large: { flex: 1 },
});
