import { useEffect, useRef, useState } from "react";
import { StyleSheet, View } from "react-native";
import { appAlert } from "../../base/alerts";
import { toLoadParams } from "../../shop/orders/loadBill";
import { markBillSaved } from "../../shop/orders/openBill";
import { readPricedOrder } from "../../shop/orders/order";
import type { NewOrder } from "../../shop/orders/params";
import { stopShowingOrder } from "../../shop/orders/publishedBill";
import { drawSalesNum, listSavedBills, type SavedBillEntry } from "../../shop/orders/savedBills";
import { storeBill } from "../../shop/orders/storeBill";
import { amountDueOfSavedBill } from "../../shop/orders/tableOrders";
import { loadTillSettingsOnce } from "../../shop/orders/tillSettings";
import { onUnsavedOrderSaved } from "../../shop/orders/unsavedOrder";
import { deleteOrder } from "../../shop/payment/deleteOrder";
import { voidDishesOfSavedOrder } from "../../shop/payment/saleOfBill";
import { findOpenSales } from "../../shop/sales/storedSales";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { ChipRow } from "../../ui/ChoiceChips";
import { EmptyState } from "../../ui/EmptyState";
import { ErrorRow } from "../../ui/ErrorRow";
import { FullWidthFoot } from "../../ui/Foot";
import { ReceiptText } from "../../ui/icons";
import { LoadingPlaceholder } from "../../ui/LoadingPlaceholder";
import { Screen } from "../../ui/Screen";
import { ScrollView } from "../../ui/scrolling";
import { colors, useIsWide, wideCenterLg } from "../../ui/theme";
import { useDoublePressFilter } from "../../ui/useDoublePressFilter";
import { useFreshData } from "../../ui/useFreshData";
import { useLang } from "../../ui/useLang";
import { goBack, openRoute, startNewOrder, useRouteParams } from "../navigation";
import { confirmOrderDeletion } from "./confirmOrderDeletion";
import { SavedBillCard } from "./SavedBillCard";

const ALL = "Semua";
const FILTERS = [ALL, "Dine In", "Take Away", "GOFOOD", "GRABFOOD", "SHOPEEFOOD"];

/**
 * Lists the saved bills, which aren't fully paid yet. If the route has a `newOrder`, the screen
 * saves that order and lists it, too.
 */
export function LoadOrderScreen() {
  const { t } = useLang();
  const wide = useIsWide();
  const { newOrder } = useRouteParams<"LoadOrder">() ?? {};
  const { data, hasFailed, readAgain } = useFreshData(loadBills);
  const [filter, setFilter] = useState(ALL);
  const [deletedIds, setDeletedIds] = useState<readonly string[]>([]);
  const ignoreDoublePress = useDoublePressFilter();
  const lastStored = useRef("");

  useEffect(() => onUnsavedOrderSaved(readAgain), [readAgain]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each order that is handed over counts once
  useEffect(() => {
    const text = JSON.stringify(newOrder);
    if (!newOrder || text === lastStored.current) return;
    lastStored.current = text;
    storeNewOrder(newOrder)
      .catch(() => appAlert(t("shift_db_error")))
      .finally(readAgain);
  }, [newOrder]);

  const remove = async (bill: SavedBillEntry) => {
    setDeletedIds((ids) => [...ids, bill.id]);
    await deleteOrder(bill).catch(() => {
      setDeletedIds((ids) => ids.filter((each) => each !== bill.id));
    });
    readAgain();
  };

  const bills = data?.bills.filter(
    ({ id, mode }) => !deletedIds.includes(id) && (filter === ALL || mode === filter),
  );
  return (
    <Screen title={t("loadOrderTitle")} onBack={goBack}>
      <ScrollView contentContainerStyle={styles.content}>
        <View style={[styles.column, wide && wideCenterLg]}>
          <AppText color={colors.muted}>{t("loadOrderHint")}</AppText>
          <ChipRow
            choices={FILTERS}
            labelOf={(each) => (each === ALL ? t("all") : each)}
            chosen={filter}
            onChoose={setFilter}
          />
          {hasFailed ? <ErrorRow text={t("shift_db_error")} /> : null}
          {bills?.length === 0 ? (
            <View style={styles.empty}>
              <EmptyState icon={ReceiptText} title={t("emptyLoadOrder")} />
            </View>
          ) : null}
          <View style={styles.cards}>
            {bills ? null : <LoadingPlaceholder width="100%" height={128} />}
            {bills?.map((bill) => {
              const sale = data?.sold.get(bill.salesNum ?? "");
              const confirmDeletion = () => confirmOrderDeletion(bill, () => void remove(bill));
              return (
                <View key={bill.id} style={wide ? styles.half : styles.whole}>
                  <SavedBillCard
                    bill={bill}
                    owed={sale && amountDueOfSavedBill(bill, sale)}
                    onLoad={() => openRoute("Cashier", toLoadParams(bill))}
                    onDelete={sale ? null : () => ignoreDoublePress(confirmDeletion)}
                  />
                </View>
              );
            })}
          </View>
        </View>
      </ScrollView>
      <FullWidthFoot action={<AppButton size="xl" title={t("newTx")} onPress={startNewOrder} />} />
    </Screen>
  );
}

async function loadBills() {
  // The bills' totals depend on the till settings.
  await loadTillSettingsOnce();
  const bills = await listSavedBills();
  return { bills, sold: await findOpenSales(bills.map(({ salesNum = "" }) => salesNum)) };
}

async function storeNewOrder(order: NewOrder): Promise<void> {
  const salesNum = order.salesNum?.trim() || (await drawSalesNum());
  await storeBill({ ...order, salesNum });
  markBillSaved(order.items, salesNum);
  // Removes the order from the customer display. If the till has saved it by itself
  // (`isKeptByTill`), the cashier only looks at the list and will go on with the order. Then the
  // display keeps it.
  if (!order.isKeptByTill) stopShowingOrder(salesNum);
  await voidDishesOfSavedOrder({ ...readPricedOrder(order), salesNum });
}

const styles = StyleSheet.create({
  content: { flexGrow: 1, padding: 12 },
  column: { flexGrow: 1, gap: 12 },
  empty: { flexGrow: 1, minHeight: 320 },
  cards: { flexDirection: "row", flexWrap: "wrap", gap: 12 },
  half: { width: "49%", flexGrow: 1, maxWidth: 506 },
  whole: { width: "100%" },
});
