import { useFocusEffect } from "@react-navigation/native";
import { useCallback, useState } from "react";
import { StyleSheet, View } from "react-native";
import { appAlert } from "../../base/alerts";
import { formatModeAndTable, toBillParams } from "../../shop/orders/billParams";
import { billTotals } from "../../shop/orders/billTotals";
import { nextPartToPay } from "../../shop/orders/nextPartToPay";
import { stopShowingOrder } from "../../shop/orders/publishedBill";
import { refreshTillSettings } from "../../shop/orders/tillSettings";
import { AppButton } from "../../ui/Button";
import { EmptyState } from "../../ui/EmptyState";
import { Foot } from "../../ui/Foot";
import { ShoppingCart } from "../../ui/icons";
import { joinTexts } from "../../ui/joinTexts";
import { NoticeBand } from "../../ui/NoticeBand";
import { Screen } from "../../ui/Screen";
import { ScrollView } from "../../ui/scrolling";
import { colors, rp, SIDE_COLUMN_WIDTH, useHasSideColumn } from "../../ui/theme";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";
import { goBack, openRoute, useRouteParams } from "../navigation";
import { askToDeleteEmptyOrder } from "./confirmOrderDeletion";
import { DeliveryFeeDialog } from "./DeliveryFeeDialog";
import { OrderTotalsPanel } from "./OrderTotalsPanel";
import { openUnpaidReceipt } from "./openUnpaidReceipt";
import { saveShownBill } from "./saveShownBill";
import { useAmountDue } from "./useAmountDue";
import { useGuestLabel } from "./useGuestLabel";
import { useTillSettings } from "./useOpenBillPart";
import { useOpenOrder } from "./useOpenOrder";
import { useOrderLines } from "./useOrderLines";

/**
 * Shows the whole order line by line before it is paid. On phones, the cashier screen has no room
 * for that list.
 */
export function CartDetailScreen() {
  const { t } = useLang();
  const hasSideColumn = useHasSideColumn();
  const openOrder = useOpenOrder(useRouteParams<"CartDetail">());
  const { bill, params } = openOrder;
  const { lines, dialog } = useOrderLines(openOrder);
  useFocusEffect(useCallback(() => void refreshTillSettings(), []));
  const { totals, owed, payTitle, label, collected, isRefused } = useAmountDue(bill);
  const { total } = billTotals(bill, useTillSettings());
  const guest = useGuestLabel(bill.guests);
  const [isSaved, setIsSaved] = useState(false);
  const [isOngkirOpen, setIsOngkirOpen] = useState(false);
  const [, run] = useBusy();

  const goSave = () =>
    run(async () => {
      try {
        await saveShownBill(openOrder, totals);
        stopShowingOrder();
        setIsSaved(true);
      } catch {
        appAlert(t("shift_db_error"));
      }
      openRoute("LoadOrder");
    });
  const pay = () => run(async () => openRoute("Pay", toBillParams(...(await nextPartToPay(bill)))));
  const saveEmptyOrder = () =>
    run(async () => {
      if (!(await askToDeleteEmptyOrder(bill))) openRoute("LoadOrder");
    });
  const addMenu = () => openRoute("Cashier");

  const header = {
    title: t("orderDetail"),
    sub: joinTexts([formatModeAndTable(bill), `${totals.count} ${t("hist_items")}`, guest]),
    onBack: goBack,
  };
  const renderLowButton = (title: string, onPress: () => void) => (
    <AppButton
      variant="onNavy"
      fullWidth={false}
      title={title}
      onPress={onPress}
      style={styles.low}
    />
  );
  if (bill.lines.length === 0) {
    return (
      <Screen {...header}>
        <EmptyState icon={ShoppingCart} title={t("cartEmpty")} text={t("cartEmptyHint")} />
        <Foot>
          {bill.salesNum ? (
            <View style={styles.buttons}>{renderLowButton(t("save"), saveEmptyOrder)}</View>
          ) : null}
          <AppButton size="xl" title={`+ ${t("addMenu")} ›`} onPress={addMenu} />
        </Foot>
      </Screen>
    );
  }

  const hasNewTotal = params.total !== undefined && params.total !== total;
  const notes = [
    hasNewTotal &&
      `${t("totalUpdatedA")}${rp(params.total ?? 0)} → ${rp(total)}${t("totalUpdatedB")}`,
    isSaved && t("orderSavedNote"),
    collected !== "" && collected,
  ].filter((note) => typeof note === "string");
  const foot = (
    <>
      {notes.map((note) => (
        <NoticeBand isFlat key={note} text={note} />
      ))}
      <Foot {...(hasSideColumn && { label, amount: owed })}>
        <View style={styles.buttons}>
          {renderLowButton(t("save"), goSave)}
          {renderLowButton(t("load"), () => openRoute("LoadOrder"))}
          {renderLowButton(t("printReceipt"), () => void openUnpaidReceipt(bill))}
        </View>
        <AppButton size="xl" disabled={isRefused} title={payTitle} onPress={pay} />
      </Foot>
    </>
  );
  const sums = (
    <OrderTotalsPanel {...openOrder} totals={totals} onOngkir={() => setIsOngkirOpen(true)} />
  );

  return (
    <Screen {...header}>
      {hasSideColumn ? (
        <View style={styles.columns}>
          <ScrollView style={styles.column}>{lines}</ScrollView>
          <View style={styles.paper}>
            <ScrollView style={styles.column} contentContainerStyle={styles.sums}>
              {sums}
            </ScrollView>
            {foot}
          </View>
        </View>
      ) : (
        <>
          <ScrollView style={styles.column}>
            {lines}
            <View style={styles.sums}>{sums}</View>
          </ScrollView>
          {foot}
        </>
      )}
      {dialog}
      {isOngkirOpen ? (
        <DeliveryFeeDialog
          ongkir={bill.ongkir}
          onSave={(ongkir) => openOrder.change((current) => ({ ...current, ongkir }))}
          onClose={() => setIsOngkirOpen(false)}
        />
      ) : null}
    </Screen>
  );
}

const styles = StyleSheet.create({
  columns: { flex: 1, flexDirection: "row" },
  column: { flex: 1 },
  paper: { width: SIDE_COLUMN_WIDTH, borderLeftWidth: 1, borderColor: colors.line },
  sums: { gap: 12, padding: 12 },
  buttons: { flexDirection: "row", gap: 8 },
  low: { flex: 1, height: 48 },
});
