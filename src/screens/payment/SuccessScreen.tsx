import { useFocusEffect } from "@react-navigation/native";
import { useEffect, useState } from "react";
import { StyleSheet, View } from "react-native";
import { isValidEmail } from "../../base/emailAddress";
import { holdSession } from "../../session/sessionHold";
import type { SuccessParams } from "../../shop/orders/params";
import { toPaidReceipt } from "../../shop/payment/afterPayment";
import { getAutoPrintEnabled } from "../../shop/posConfig/posSettings";
import { recordReceiptEmail } from "../../shop/sales/receiptRequest";
import { AppButton } from "../../ui/Button";
import { Foot } from "../../ui/Foot";
import { History, Mail, Printer } from "../../ui/icons";
import { Screen } from "../../ui/Screen";
import { ScrollView } from "../../ui/scrolling";
import { TornEdge } from "../../ui/TornEdge";
import { colors, useIsWide } from "../../ui/theme";
import { SECOND_TAP_MS, useIsSettled } from "../../ui/useIsSettled";
import { useLang } from "../../ui/useLang";
import { whenLoaded } from "../../ui/whenLoaded";
import { openRoute, startNewOrder, useRouteParams } from "../navigation";
import { EmailDialog, type EmailDraft } from "../printing/EmailDialog";
import { PaidReceipt } from "./PaidReceipt";
import { PaymentSuccessPanel } from "./PaymentSuccessPanel";
import { useMemberSummary } from "./useMemberSummary";
import { useNextPayment } from "./useNextPayment";

const NO_PARAMS: SuccessParams = {};

/**
 * Shown after a payment: the change to give back, the receipt, and the button for the next guest.
 */
export function SuccessScreen() {
  const { t } = useLang();
  // Shows the money to give back beside the receipt, so that it is always visible. An upright
  // tablet is wide enough for that.
  const wide = useIsWide();
  const success = useRouteParams<"Success">() ?? NO_PARAMS;
  const { orderNo = "", total = 0, method = "" } = success;
  const { rest, payNext } = useNextPayment(success);
  const isSettled = useIsSettled(true, false, SECOND_TAP_MS);
  const [isMailing, setIsMailing] = useState(false);
  const [mail, setMail] = useState<EmailDraft>({ address: "", message: null });
  const { memberLine, hasChanged } = useMemberSummary(orderNo);
  const print = () => openRoute("Receipt", toPaidReceipt(success, memberLine));

  useFocusEffect(holdSession);
  // biome-ignore lint/correctness/useExhaustiveDependencies: it happens once for a payment
  useEffect(() => whenLoaded(getAutoPrintEnabled(), (isOn) => isOn && print()), []);

  const hasNextPayment = payNext !== null;
  const openNext = payNext?.onPress ?? startNewOrder;
  const buttonProps = { variant: "onNavy", fullWidth: false } as const;
  const foot = (
    <Foot>
      <View style={styles.buttons}>
        <AppButton
          {...buttonProps}
          icon={Printer}
          title={t("ok_print")}
          onPress={print}
          style={styles.low}
        />
        <AppButton
          {...buttonProps}
          icon={Mail}
          title={t("ok_email_long")}
          onPress={() => setIsMailing(true)}
          style={styles.low}
        />
      </View>
      <View style={styles.buttons}>
        <AppButton
          {...buttonProps}
          icon={History}
          disabled={!isSettled}
          title={t("ok_history_long")}
          onPress={() => openRoute("History")}
          style={hasNextPayment ? styles.low : styles.high}
        />
        <AppButton
          {...(hasNextPayment ? buttonProps : { size: "xl", fullWidth: false })}
          isOnNavy
          disabled={!isSettled}
          title={t("ok_new")}
          onPress={startNewOrder}
          style={hasNextPayment ? styles.low : styles.high}
        />
      </View>
      {payNext ? <AppButton {...payNext} isOnNavy size="xl" disabled={!isSettled} /> : null}
    </Foot>
  );
  const status = <PaymentSuccessPanel success={success} hasChanged={hasChanged} />;
  const receipt = <PaidReceipt success={success} rest={rest} memberLine={memberLine} />;

  return (
    <Screen title={t("ok_title")} sub={orderNo} onBack={() => isSettled && openNext()}>
      {wide ? (
        <View style={styles.columns}>
          <View style={styles.status}>
            <ScrollView contentContainerStyle={styles.centred}>{status}</ScrollView>
          </View>
          <View style={styles.paper}>
            <ScrollView contentContainerStyle={[styles.centred, styles.wideReceipt]}>
              <View style={styles.lines}>{receipt}</View>
            </ScrollView>
            <TornEdge />
            {foot}
          </View>
        </View>
      ) : (
        <>
          <ScrollView style={styles.white}>
            {status}
            <View style={styles.receipt}>{receipt}</View>
          </ScrollView>
          <View style={styles.white}>
            <TornEdge />
          </View>
          {foot}
        </>
      )}
      {isMailing ? (
        <EmailDialog
          sale={{ no: orderNo, total }}
          draft={mail}
          onChange={setMail}
          onSend={(address) => {
            if (!isValidEmail(address)) return "hist_mail_bad";
            recordReceiptEmail(address, orderNo, total, method);
            return "hist_mail_queued";
          }}
          onClose={() => setIsMailing(false)}
        />
      ) : null}
    </Screen>
  );
}

const styles = StyleSheet.create({
  columns: { flex: 1, flexDirection: "row" },
  status: { flex: 620 },
  centred: { flexGrow: 1, justifyContent: "center" },
  paper: { flex: 660, backgroundColor: colors.card, borderLeftWidth: 1, borderColor: colors.line },
  wideReceipt: { alignItems: "center", padding: 24 },
  lines: { width: "100%", maxWidth: 516 },
  white: { backgroundColor: colors.card },
  receipt: { padding: 20, borderTopWidth: 1, borderColor: colors.line },
  buttons: { flexDirection: "row", gap: 8 },
  low: { flex: 1, height: 56 },
  high: { flex: 1, height: 64 },
});
