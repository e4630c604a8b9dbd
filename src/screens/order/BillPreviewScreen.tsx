import { useCallback, useMemo, useState } from "react";
import { StyleSheet, View } from "react-native";
import { withoutEmptyFields } from "../../base/withoutEmptyFields";
import { getOpenBill } from "../../shop/orders/openBill";
import { readPricedOrder } from "../../shop/orders/order";
import type { BillPreviewParams } from "../../shop/orders/params";
import { readPreviewedBill } from "../../shop/payment/billPreview";
import { toPayParams } from "../../shop/payment/payBill";
import { startSplit } from "../../shop/payment/splitBill";
import { withPaidAmounts } from "../../shop/receipt/unpaidReceipt";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { Foot } from "../../ui/Foot";
import { joinTexts } from "../../ui/joinTexts";
import { LinkPanel, LinkRow } from "../../ui/LinkRow";
import { Panel } from "../../ui/Panel";
import { Screen } from "../../ui/Screen";
import { ScreenWithSideColumn, ScrollColumn } from "../../ui/ScreenWithSideColumn";
import { colors, useHasSideColumn } from "../../ui/theme";
import { useFreshData } from "../../ui/useFreshData";
import { useLang } from "../../ui/useLang";
import { goBack, openRoute, useRouteParams } from "../navigation";
import { BillPreviewReceipt, PREVIEW_LABEL } from "./BillPreviewReceipt";
import { SplitPanel } from "./SplitPanel";
import { useBillPayment } from "./useBillPayment";

const NO_PARAMS: BillPreviewParams = {};

/** Shows a bill to the guests before it is fully paid. They pay it together or in parts. */
export function BillPreviewScreen() {
  const { t } = useLang();
  const hasSideColumn = useHasSideColumn();
  const params = useRouteParams<"BillPreview">() ?? NO_PARAMS;
  const bill = useMemo(() => readPreviewedBill(params), [params]);
  const [split, setSplit] = useState(() => startSplit(3, bill.items, null));
  const payment = useBillPayment(bill);

  const { salesNum: orderNumber, paidTotal, total } = payment;
  const loadReceipt = useCallback(() => {
    const { voucher: _, salesNum, ...printed } = toPayParams(bill);
    const { items, orderVoucher: voucher } = bill;
    const order = { ...readPricedOrder({ ...printed, items, voucher }), salesNum: orderNumber };
    const openBill = getOpenBill();
    // The receipt also lists dishes that were ordered after the first payment. The previewed bill
    // doesn't have them, because they are paid later. So they are taken from the cashier screen, if
    // the order is open there.
    const isOpenBill = openBill !== null && openBill.salesNum === orderNumber;
    return withPaidAmounts({ ...printed, unpaid: true }, isOpenBill ? openBill : order);
  }, [bill, orderNumber]);
  const { data: receiptParams } = useFreshData(loadReceipt);
  const shownBill = receiptParams ? readPreviewedBill(receiptParams) : bill;

  const payParams = { ...toPayParams(bill), ...withoutEmptyFields({ salesNum: payment.salesNum }) };
  const preview = (
    <BillPreviewReceipt bill={shownBill} params={params} paidWith={receiptParams?.paidWith} />
  );
  const hint = (
    <AppText size={13} color={colors.muted} style={styles.hint}>
      {t("bill_qr_after_pay")}
    </AppText>
  );
  const foot = (
    <Foot>
      <View style={styles.buttons}>
        <AppButton
          variant="onNavy"
          fullWidth={false}
          title={t("ok_print")}
          onPress={async () => openRoute("Receipt", await loadReceipt())}
          style={styles.print}
        />
        <AppButton
          size="xl"
          fullWidth={false}
          title={`${t("bill_pay")} ›`}
          onPress={payment.payWhole}
          style={styles.pay}
        />
      </View>
    </Foot>
  );
  const openVoid = () => {
    // Once guests have paid a part, dishes are voided on the cancel screen. Before that, they are
    // voided on the previous screen. Both screens change the bill, so this preview closes first.
    goBack();
    const { table = "", cashier = "" } = params;
    if (paidTotal !== null) openRoute("Cancel", { orderId: orderNumber, table, cashier, total });
  };
  const guest = params.customer || params.memberId || "-";
  return (
    <Screen
      title={t("bill_title")}
      sub={joinTexts([params.no || PREVIEW_LABEL, params.table || "-", guest])}
      onBack={goBack}
    >
      <ScreenWithSideColumn
        paper={
          <>
            {preview}
            {hint}
          </>
        }
        foot={foot}
      >
        <ScrollColumn>
          {hasSideColumn ? null : (
            <>
              <Panel>{preview}</Panel>
              {hint}
            </>
          )}
          <SplitPanel
            bill={{ ...bill, total }}
            split={split}
            onSplit={setSplit}
            payment={payment}
          />
          <LinkPanel>
            <LinkRow title={t("bill_customer")} onPress={() => openRoute("Member", payParams)} />
            <LinkRow title={t("bill_void")} onPress={openVoid} />
          </LinkPanel>
        </ScrollColumn>
      </ScreenWithSideColumn>
    </Screen>
  );
}

const styles = StyleSheet.create({
  hint: { textAlign: "center" },
  buttons: { flexDirection: "row", gap: 8 },
  print: { flex: 1, height: 64 },
  pay: { flex: 1.4 },
});
