import { useFocusEffect } from "@react-navigation/native";
import { useCallback, useState } from "react";
import { StyleSheet, View } from "react-native";
import { appAlert } from "../../base/alerts";
import { changeMode, changeTable, lacksTable, setGuestName } from "../../shop/orders/bill";
import { toBillParams, toSplitBillParams } from "../../shop/orders/billParams";
import { activeLines } from "../../shop/orders/lines";
import { nextPartToPay } from "../../shop/orders/nextPartToPay";
import { findTableByNumber, loadDineInTables } from "../../shop/orders/openTables";
import { stopShowingOrder } from "../../shop/orders/publishedBill";
import { refreshTillSettings } from "../../shop/orders/tillSettings";
import { voidDishesOfSavedOrder } from "../../shop/payment/saleOfBill";
import { AppButton } from "../../ui/Button";
import { Foot } from "../../ui/Foot";
import { joinTexts } from "../../ui/joinTexts";
import { LinkPanel, LinkRow } from "../../ui/LinkRow";
import { NoticeBand } from "../../ui/NoticeBand";
import { Screen } from "../../ui/Screen";
import { ScreenWithSideColumn, ScrollColumn } from "../../ui/ScreenWithSideColumn";
import { colors, useHasSideColumn } from "../../ui/theme";
import { useBusy } from "../../ui/useBusy";
import { useFreshData } from "../../ui/useFreshData";
import { useLang } from "../../ui/useLang";
import { goBack, openRoute, useRouteParams } from "../navigation";
import { confirmTableUse } from "../tables/confirmTableUse";
import { useTableRefresh } from "../tables/useTableRefresh";
import { askToDeleteEmptyOrder } from "./confirmOrderDeletion";
import { openMoveScreen } from "./openMoveScreen";
import { openUnpaidReceipt } from "./openUnpaidReceipt";
import { SeatingForm } from "./SeatingForm";
import { saveShownBill } from "./saveShownBill";
import { TableBillSummary } from "./TableBillSummary";
import { useAmountDue } from "./useAmountDue";
import { useTillSettings } from "./useOpenBillPart";
import { useOpenOrder } from "./useOpenOrder";
import { useSalesModes } from "./useOrderOptions";

/**
 * Seats guests: the cashier chooses the table, the sales mode and the number of guests, which isn't
 * saved. The screen also shows what the guests have ordered so far.
 */
export function DineInScreen() {
  const { t } = useLang();
  const hasSideColumn = useHasSideColumn();
  const openOrder = useOpenOrder(useRouteParams<"DineIn">());
  const { data: tables, readAgain } = useFreshData(loadDineInTables);
  const [guests, setGuests] = useState("2");
  const [, run] = useBusy();
  const settings = useTillSettings();
  useFocusEffect(useCallback(() => void refreshTillSettings(), []));
  useTableRefresh(readAgain);

  const { bill, change } = openOrder;
  const { mode } = bill;
  const modes = useSalesModes(bill);
  const { customer } = bill.guests;
  const chosenTable = findTableByNumber(tables ?? [], bill.table);
  const table = chosenTable?.number ?? bill.table;
  const amountDue = useAmountDue(bill);
  const { totals, owed, payTitle, label, collected, isRefused } = amountDue;
  const hasLines = activeLines(bill.lines).length > 0;

  const chooseTable = (chosen: string) =>
    run(async () => {
      const newTable = findTableByNumber(tables ?? [], chosen);
      if (newTable && newTable !== chosenTable && !(await confirmTableUse(newTable))) return;
      change((current) => changeTable(current, chosen));
    });
  const goCashier = () => {
    const name = customer.trim();
    openRoute("Cashier", { table, mode, ...(name && { customer: name }) });
  };
  const save = async () => {
    if (await askToDeleteEmptyOrder(bill)) return;
    run(async () => {
      try {
        if (hasLines) await saveShownBill(openOrder, totals);
        // Without dishes there is nothing to save. But if the dishes were voided, they are also
        // voided in the order's stored, unpaid sale.
        else await voidDishesOfSavedOrder(bill);
        stopShowingOrder();
        openRoute("LoadOrder");
      } catch {
        appAlert(t("shift_db_error"));
      }
    });
  };
  const move = () => run(() => openMoveScreen("MoveTable", openOrder, totals));
  const getNextPart = () => nextPartToPay(bill);
  const split = () =>
    run(async () => {
      if (hasLines) openRoute("SplitBill", toSplitBillParams(...(await getNextPart())));
    });
  const pay = () => {
    if (!hasLines) return goCashier();
    if (lacksTable(bill, settings.flags)) return appAlert(t("dineinTableRequired"));
    void run(async () => openRoute("Pay", toBillParams(...(await getNextPart()))));
  };

  const choices = (
    <SeatingForm
      table={table}
      guests={guests}
      customer={customer}
      mode={mode}
      modes={modes}
      tables={tables ?? []}
      onTable={chooseTable}
      onGuests={setGuests}
      onCustomer={(name) => change((current) => setGuestName(current, name))}
      onMode={(chosen) => change((current) => changeMode(current, chosen))}
    />
  );
  const summary = <TableBillSummary bill={bill} totals={totals} guests={guests} />;
  const links = (
    <LinkPanel>
      <LinkRow title={t("moveTable")} onPress={move} />
      <LinkRow title={t("splitBill")} onPress={split} />
      <LinkRow title={t("addMenu")} onPress={goCashier} />
    </LinkPanel>
  );
  const renderLowButton = (title: string, onPress: () => void) => (
    <AppButton
      variant="onNavy"
      fullWidth={false}
      title={title}
      onPress={onPress}
      style={styles.low}
    />
  );
  const foot = (
    <>
      {isRefused ? <NoticeBand isFlat text={collected} /> : null}
      <Foot {...(hasSideColumn && { label, amount: owed })}>
        <View style={styles.buttons}>
          {renderLowButton(t("save"), save)}
          {renderLowButton(t("printReceipt"), () => void openUnpaidReceipt(bill))}
          {hasLines ? null : renderLowButton(payTitle, pay)}
        </View>
        {hasLines ? (
          <AppButton size="xl" disabled={isRefused} title={payTitle} onPress={pay} />
        ) : (
          <AppButton size="xl" title={`+ ${t("addMenu")} ›`} onPress={goCashier} />
        )}
      </Foot>
    </>
  );

  return (
    <Screen
      title={t("dineInTitle")}
      sub={joinTexts([
        table && `${t("table")} ${table}`,
        chosenTable?.section,
        `${guests || 0} ${t("guests")}`,
      ])}
      onBack={goBack}
    >
      <ScreenWithSideColumn paper={summary} foot={foot}>
        <ScrollColumn>
          {choices}
          {hasSideColumn ? null : <View style={styles.bill}>{summary}</View>}
          {links}
        </ScrollColumn>
      </ScreenWithSideColumn>
    </Screen>
  );
}

const styles = StyleSheet.create({
  bill: {
    gap: 10,
    padding: 16,
    borderRadius: 16,
    borderWidth: 1,
    borderColor: colors.line,
    backgroundColor: colors.card,
  },
  buttons: { flexDirection: "row", gap: 8 },
  // A button with a longer text is wider.
  low: { flexGrow: 1, flexShrink: 1, height: 48, paddingHorizontal: 10 },
});
