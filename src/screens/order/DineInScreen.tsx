import { useFocusEffect } from "@react-navigation/native";
import { useCallback, useState } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { appAlert } from "../../base/alerts";
import { readCount } from "../../base/reading";
import { parseCustomerId } from "../../shop/members/memberIdentity";
import { billTotals } from "../../shop/orders/billTotals";
import { toNewOrder, toSplitBill, toUnpaidReceipt, toWholeBill } from "../../shop/orders/handOn";
import { activeLines } from "../../shop/orders/lines";
import { storeOpenBill } from "../../shop/orders/openBill";
import { drawSalesNum, listSavedBills } from "../../shop/orders/savedBills";
import { storeBill } from "../../shop/orders/storeBill";
import { refreshTillSettings } from "../../shop/orders/tillSettings";
import { defaultOngkirForMode } from "../../shop/sales/deliveryFee";
import { canonTableNo, sectionOf } from "../../shop/tables/floorPlan";
import { AppButton } from "../../ui/Button";
import { Foot } from "../../ui/Foot";
import { joinTexts } from "../../ui/joinTexts";
import { Paper } from "../../ui/Paper";
import { LinkPanel, RowLink } from "../../ui/RowLink";
import { ScreenHeader } from "../../ui/ScreenHeader";
import { colors, rp, useIsWide } from "../../ui/theme";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";
import { goBack, openRoute, useRouteParams } from "../navigation";
import { SeatChoices } from "./SeatChoices";
import { TableBill } from "./TableBill";
import { useTillSettings } from "./useBill";
import { useOffer } from "./useOffer";

const USUAL_TABLE = "A3";

/** A number that the floor plan lacks stays as it is: its guests must not pay for others. */
function firstTable(handed: string | undefined): string {
  const table = handed?.trim() || USUAL_TABLE;
  const known = canonTableNo(table);
  return sectionOf(known) ? known : table;
}

async function tableOfBill(salesNum: string): Promise<string | undefined> {
  const bills = await listSavedBills().catch(() => []);
  return bills.find((bill) => bill.salesNum === salesNum)?.table;
}

/** Guests sit down: which table, how many, how they are served, and what they have ordered so far. */
export function DineInScreen() {
  const { t } = useLang();
  const wide = useIsWide();
  const params = useRouteParams<"DineIn">() ?? {};
  const { modes } = useOffer();
  const [table, setTable] = useState(() => firstTable(params.table));
  const [guests, setGuests] = useState("2");
  const [customer, setCustomer] = useState(params.customer ?? "");
  const [mode, setMode] = useState(() => {
    const isOffered = params.mode !== undefined && modes.includes(params.mode);
    return (isOffered && params.mode) || (modes[0] ?? "DINE IN");
  });
  /** Once the bill had to be saved. */
  const [salesNum, setSalesNum] = useState("");
  const [, run] = useBusy();
  const settings = useTillSettings();
  useFocusEffect(useCallback(() => void refreshTillSettings(), []));
  // It may have moved to another table since.
  useFocusEffect(
    useCallback(() => {
      if (salesNum) void tableOfBill(salesNum).then((now) => now && setTable(now));
    }, [salesNum]),
  );

  const { items = [], voucher = null, memberId = "", packaging } = params;
  const bill = {
    ...{ lines: activeLines(items), mode, table, customer, memberId, salesNum, voucher },
    customerId: parseCustomerId(params.customerId),
    ongkir: readCount(params.ongkir ?? defaultOngkirForMode(params.mode ?? "")),
  };
  const fee = packaging === undefined ? undefined : readCount(packaging);
  const totals = billTotals(bill, settings, fee);
  const hasLines = bill.lines.length > 0;

  const goCashier = () => {
    const name = customer.trim();
    openRoute("Cashier", { table, mode, ...(name && { customer: name }) });
  };
  const drawNumber = async () => salesNum || (await drawSalesNum());
  const makeOrder = async () => {
    const { ongkirCut } = toWholeBill(bill, totals);
    return {
      ...toNewOrder({ ...bill, salesNum: await drawNumber() }),
      ...(ongkirCut && { ongkirCut }),
    };
  };
  const save = () => run(async () => openRoute("LoadOrder", { newOrder: await makeOrder() }));
  const goMove = () =>
    run(async () => {
      try {
        // What moves is a saved bill: this one, or the one that the cashier holds for the table.
        const order = hasLines ? await makeOrder() : null;
        if (order) await storeBill({ ...order, total: totals.total });
        setSalesNum(order ? (order.salesNum ?? "") : await storeOpenBill(table));
        openRoute("MoveTable", { from: table });
      } catch {
        appAlert(t("shift_db_error"));
      }
    });
  const split = () =>
    run(async () => {
      if (!hasLines) return;
      openRoute("SplitBill", toSplitBill({ ...bill, salesNum: await drawNumber() }, totals));
    });
  const pay = () => (hasLines ? openRoute("Pay", toWholeBill(bill, totals)) : goCashier());

  const choices = (
    <SeatChoices
      {...{ table, guests, customer, mode, modes }}
      onTable={setTable}
      onGuests={setGuests}
      onCustomer={setCustomer}
      onMode={setMode}
    />
  );
  const summary = <TableBill bill={bill} totals={totals} guests={guests} />;
  const links = (
    <LinkPanel>
      <RowLink title={t("moveTable")} onPress={goMove} />
      <RowLink title={t("splitBill")} onPress={split} />
      <RowLink title={t("addMenu")} onPress={goCashier} />
    </LinkPanel>
  );
  const payTitle = `${t("pay")} | ${rp(totals.total)} ›`;
  const low = (title: string, onPress: () => void) => (
    <AppButton
      variant="onNavy"
      fullWidth={false}
      title={title}
      onPress={onPress}
      style={styles.low}
    />
  );
  // Whoever has ordered nothing yet is not asked to pay.
  const foot = (
    <Foot {...(wide && { label: t("total"), amount: totals.total })}>
      <View style={styles.buttons}>
        {low(t("save"), save)}
        {low(t("printReceipt"), () => openRoute("Receipt", toUnpaidReceipt(bill, totals)))}
        {hasLines ? null : low(payTitle, pay)}
      </View>
      <AppButton
        size="xl"
        title={hasLines ? payTitle : `+ ${t("addMenu")} ›`}
        onPress={hasLines ? pay : goCashier}
      />
    </Foot>
  );

  return (
    <View style={styles.screen}>
      <ScreenHeader
        title={t("dineInTitle")}
        sub={joinTexts([
          `${t("table")} ${table}`,
          sectionOf(table),
          `${guests || 0} ${t("guests")}`,
        ])}
        onBack={goBack}
      />
      {wide ? (
        <View style={styles.columns}>
          <ScrollView contentContainerStyle={styles.wide} keyboardShouldPersistTaps="handled">
            {choices}
            {links}
          </ScrollView>
          <Paper foot={foot}>{summary}</Paper>
        </View>
      ) : (
        <>
          <ScrollView contentContainerStyle={styles.phone} keyboardShouldPersistTaps="handled">
            {choices}
            <View style={styles.bill}>{summary}</View>
            {links}
          </ScrollView>
          {foot}
        </>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: colors.bg },
  columns: { flex: 1, flexDirection: "row" },
  wide: { gap: 12, padding: 16 },
  phone: { gap: 12, padding: 12 },
  bill: {
    gap: 10,
    padding: 16,
    borderRadius: 16,
    borderWidth: 1,
    borderColor: colors.line,
    backgroundColor: colors.card,
  },
  buttons: { flexDirection: "row", gap: 8 },
  low: { flex: 1, height: 48 },
});
