import { type ReactNode, useCallback, useEffect, useMemo } from "react";
import { StyleSheet, View } from "react-native";
import { loadCollected } from "../../shop/payment/collected";
import {
  canCloseWithoutPayment,
  type PayBill,
  readPayBill,
  toBillFields,
} from "../../shop/payment/payBill";
import { prepareSaleOfBill, withUnpaidRest } from "../../shop/payment/saleOfBill";
import { Banknote, ReceiptText } from "../../ui/icons";
import { colors } from "../../ui/theme";
import { useConnectivity } from "../../ui/useConnectivity";
import { useDataOnFocus } from "../../ui/useFreshData";
import { useLang } from "../../ui/useLang";
import { goBack, showPaymentSuccess, useRouteParams } from "../navigation";
import { CannotPayNotice } from "./CannotPayNotice";
import { PayHeader } from "./PayHeader";
import { PaymentLayout } from "./PaymentLayout";

const NO_PARAMS = {};

/** Takes the payment of a bill, or of the part that is still due. */
export function PayScreen() {
  const { t } = useLang();
  const connectivity = useConnectivity();
  const params = useRouteParams<"Pay">() ?? NO_PARAMS;
  const bill = useMemo(() => readPayBill(params), [params]);
  // Loads the data only when the screen is opened or returned to. If they were loaded during a
  // payment, its own sale would count as an earlier payment.
  const load = useCallback(async () => {
    const collected = await loadCollected(bill.salesNum);
    return { stored: await prepareSaleOfBill(bill), collected };
  }, [bill]);
  const { data, hasFailed } = useDataOnFocus(load);
  const stored = data?.stored ?? null;

  // The bill is paid already, for example because the app ended before it showed the success
  // screen. Shows that screen now.
  useEffect(() => {
    if (stored?.state === "paid")
      showPaymentSuccess(toSuccessParams(withUnpaidRest(bill, stored), stored), true);
  }, [stored, bill]);

  const isKnown = stored !== null || hasFailed || bill.salesNum === "";
  const renderInstead = (body: ReactNode) => (
    <View style={styles.screen}>
      <PayHeader connectivity={connectivity} onBack={goBack} />
      {body}
    </View>
  );
  if (bill.total === 0 && !canCloseWithoutPayment(bill, bill.voucher)) {
    const text = t("pay_empty_total_sub");
    return renderInstead(
      <CannotPayNotice icon={Banknote} title={t("pay_empty_total")} text={text} />,
    );
  }
  if (stored?.state === "changed") {
    const text = t("pay_changed_sub");
    return renderInstead(
      <CannotPayNotice icon={ReceiptText} title={t("pay_changed")} text={text} />,
    );
  }
  if (!isKnown || stored?.state === "paid") return renderInstead(null);
  const billToPay = {
    ...(stored ? withUnpaidRest(bill, stored) : bill),
    collected: data?.collected,
  };
  const paid = stored?.state === "open" && stored.paid > 0 ? stored : null;
  return (
    <View style={styles.screen}>
      <PaymentLayout bill={billToPay} params={params} paid={paid} connectivity={connectivity} />
    </View>
  );
}

function toSuccessParams(bill: PayBill, { total, method }: { total: number; method: string }) {
  const { salesNum: orderNo, items, discount, voucher } = bill;
  const billFields = toBillFields({ ...bill, salesNum: "", voucher: null });
  return { ...billFields, total, method, orderNo, items, discount, voucherCode: voucher?.code };
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: colors.bg },
});
