import { useFocusEffect } from "@react-navigation/native";
import { useEffect, useRef, useState } from "react";
import { StyleSheet, View } from "react-native";
import { appAlert } from "../../base/alerts";
import { holdSession } from "../../session/sessionHold";
import { findMemberEmail } from "../../shop/members/memberEmail";
import { saveBeforeReplacing } from "../../shop/orders/openBill";
import type { ReceiptParams } from "../../shop/orders/params";
import { onPrinted } from "../../shop/printing/sendPrints";
import { shareReceipt } from "../../shop/printing/shareReceipt";
import { mailReceipt } from "../../shop/receipt/mailReceipt";
import { printSaleReceipt } from "../../shop/receipt/printSaleReceipt";
import { makeReceipt } from "../../shop/receipt/receipt";
import { getReceiptPrefs, RECEIPT_PREFS_DEFAULT } from "../../shop/receipt/receiptPrefs";
import { toReceiptMessage } from "../../shop/receipt/toReceiptMessage";
import { getServiceConfig, SERVICE_LEGACY } from "../../shop/sales/billSettings";
import { AppButton } from "../../ui/Button";
import { useDoubleTapGuard } from "../../ui/DoubleTapGuard";
import { Foot } from "../../ui/Foot";
import { Clock, Mail, Printer, Share2 } from "../../ui/icons";
import { NoticeBand } from "../../ui/NoticeBand";
import { ReceiptPaper } from "../../ui/ReceiptPaper";
import { Screen } from "../../ui/Screen";
import { ScreenWithSideColumn } from "../../ui/ScreenWithSideColumn";
import { ScrollView } from "../../ui/scrolling";
import { TornEdge } from "../../ui/TornEdge";
import { colors, useHasSideColumn, useIsWide } from "../../ui/theme";
import { useBusy } from "../../ui/useBusy";
import { SECOND_TAP_MS, useIsSettled } from "../../ui/useIsSettled";
import { useLang } from "../../ui/useLang";
import { useRequest } from "../../ui/useRequest";
import { useStateFor } from "../../ui/useStateFor";
import { whenLoaded } from "../../ui/whenLoaded";
import { goBack, openCashierScreen, openRoute, startNewOrder, useRouteParams } from "../navigation";
import { useNextPayment } from "../payment/useNextPayment";
import { EmailDialog, type EmailDraft } from "./EmailDialog";
import { ReceiptContent } from "./ReceiptContent";
import { ReceiptSummary } from "./ReceiptSummary";

const NO_PARAMS: ReceiptParams = {};

const loadSettings = async () => {
  const [prefs, service] = await Promise.all([getReceiptPrefs(), getServiceConfig()]);
  return { prefs, service };
};

const DEFAULT_SETTINGS = { prefs: RECEIPT_PREFS_DEFAULT, service: SERVICE_LEGACY };

/**
 * Shows the receipt of a bill or sale. It can be shared, sent by email and, unless the sale is
 * void, printed.
 */
export function ReceiptScreen() {
  const { t } = useLang();
  const wide = useIsWide();
  const hasSideColumn = useHasSideColumn();
  const params = useRouteParams<"Receipt">() ?? NO_PARAMS;
  const isAutomatic = params.autoPrint === true;
  // Ignores taps for a moment if the screen has opened by itself after a payment. A second tap on
  // "Pay" could otherwise hit a button here.
  const isSettled = useIsSettled(true, !isAutomatic, SECOND_TAP_MS);
  const [settings] = useRequest(loadSettings);
  const { prefs, service } = settings ?? DEFAULT_SETTINGS;
  const receipt = makeReceipt(params, prefs);
  // null until the receipt is printed or queued on this screen. `waitsAs`: its id in the printer's
  // queue; missing once it is printed.
  const [printed, setPrinted] = useStateFor<{ waitsAs?: string } | null>(params, null);
  const waitsAs = printed?.waitsAs;
  useEffect(
    () =>
      onPrinted((id) => {
        if (id === waitsAs) setPrinted({});
      }),
    [waitsAs, setPrinted],
  );
  const { payNext } = useNextPayment(params.success);
  const [isPrinting, run] = useBusy();
  const [, runBegin] = useBusy();
  const [mail, setMail] = useMailDraft(params);
  const [isMailing, setIsMailing] = useState(false);

  useFocusEffect(holdSession);

  const print = () =>
    run(async () => {
      if (receipt.isVoided) return appAlert(t("hist_deny_title"), t("rc_void_title"));
      const result = await printSaleReceipt(makeReceipt(params, prefs), service).catch(() => null);
      if (result?.ok) setPrinted({});
      else setPrinted(result?.queuedId ? { waitsAs: result.queuedId } : null);
    });

  const hasPrinted = useRef(false);
  useEffect(() => {
    // Waits for the merchant's receipt settings. Otherwise the automatic print would look different
    // from one that the cashier starts.
    if (!isAutomatic || !settings || hasPrinted.current) return;
    hasPrinted.current = true;
    void print();
  });

  // Begins the next order. If this is the receipt of an unpaid bill, the bill on the cashier screen
  // is saved first. If the cashier has opened the receipt of a paid sale, a bill with unsaved
  // dishes stays on the cashier screen.
  const beginOrder = () =>
    runBegin(async () => {
      if (!receipt.isUnpaid) return isAutomatic ? startNewOrder() : openCashierScreen();
      await saveBeforeReplacing().then(startNewOrder, () => appAlert(t("shift_db_error")));
    });

  const lowButton = { variant: "onNavy", fullWidth: false, style: styles.low } as const;
  const highButton = { fullWidth: false, style: styles.high } as const;
  const secondaryButton = { ...highButton, variant: "onNavy" } as const;
  const mainButton = { ...highButton, isOnNavy: true } as const;
  // Once the receipt is printed, "Print" is no longer the main button.
  const isPrinted = printed !== null;
  useDoubleTapGuard(isPrinted);
  const mainAction = payNext ? "pay" : isPrinted ? "new" : "print";
  const newButton = (
    <AppButton
      key="new"
      {...(mainAction === "new" ? mainButton : secondaryButton)}
      disabled={!isSettled}
      title={t("rc_new")}
      onPress={beginOrder}
    />
  );
  const printButton = (
    <AppButton
      key="print"
      {...(mainAction === "print" ? { ...mainButton, size: "xl" } : secondaryButton)}
      icon={Printer}
      disabled={isPrinting || !isSettled}
      title={isPrinting ? "..." : t("rc_print")}
      onPress={print}
    />
  );
  const foot = (
    <Foot
      {...(hasSideColumn && {
        label: t(receipt.voided ? "rc_void_total" : "c_total"),
        amount: Math.abs(receipt.total),
      })}
    >
      {!isPrinted ? null : waitsAs ? (
        <NoticeBand icon={Clock} text={t("sync.queued")} />
      ) : (
        <NoticeBand tone="green" text={t("prn_receipt_sent")} />
      )}
      <View style={styles.rows}>
        <View pointerEvents={isSettled ? "auto" : "none"} style={styles.buttons}>
          <AppButton {...lowButton} title={t("c_back")} onPress={() => openRoute("Dashboard")} />
          <AppButton
            {...lowButton}
            icon={Share2}
            title={t("rc_share")}
            onPress={() => shareReceipt(toReceiptMessage(receipt, service))}
          />
          <AppButton
            {...lowButton}
            icon={Mail}
            title={t("ok_email")}
            onPress={() => {
              setMail({ ...mail, message: null });
              setIsMailing(true);
            }}
          />
        </View>
        <View style={styles.buttons}>
          {mainAction === "print" ? [newButton, printButton] : [printButton, newButton]}
        </View>
      </View>
      {payNext ? <AppButton {...payNext} isOnNavy size="xl" disabled={!isSettled} /> : null}
    </Foot>
  );
  const receiptView = (
    <ReceiptPaper>
      <ReceiptContent receipt={receipt} service={service} />
    </ReceiptPaper>
  );

  return (
    <Screen title={t("rc_title")} sub={receipt.no} onBack={goBack}>
      <ScreenWithSideColumn paper={<ReceiptSummary receipt={receipt} />} foot={foot}>
        {wide ? (
          <ScrollView contentContainerStyle={styles.ground}>{receiptView}</ScrollView>
        ) : (
          <>
            <ScrollView style={styles.white}>{receiptView}</ScrollView>
            <View style={styles.white}>
              <TornEdge />
            </View>
          </>
        )}
      </ScreenWithSideColumn>
      {isMailing ? (
        <EmailDialog
          sale={receipt}
          draft={mail}
          onChange={setMail}
          onSend={(address) =>
            mailReceipt(address, {
              ...receipt,
              clientId: params.clientId,
              orderId: params.orderId,
              total: Math.abs(receipt.total),
            })
          }
          onClose={() => setIsMailing(false)}
        />
      ) : null}
    </Screen>
  );
}

const NO_DRAFT: EmailDraft = { address: "", message: null };

/**
 * The email draft of a sale. It begins with the member's address, unless the cashier has already
 * typed one.
 */
function useMailDraft(sale: ReceiptParams) {
  const { memberId } = sale;
  const [draft, setDraft] = useStateFor(sale, NO_DRAFT);
  useEffect(() => {
    if (!memberId) return;
    return whenLoaded(findMemberEmail(memberId), (address) =>
      setDraft((before) => (before.address ? before : { ...before, address })),
    );
  }, [memberId, setDraft]);
  return [draft, setDraft] as const;
}

const styles = StyleSheet.create({
  ground: { padding: 16 },
  white: { backgroundColor: colors.card },
  // Puts both rows of buttons beside each other if the foot is wide enough.
  rows: { flexDirection: "row", flexWrap: "wrap", gap: 8 },
  buttons: { flexGrow: 1, flexBasis: 280, flexDirection: "row", gap: 8 },
  low: { flex: 1, height: "auto", minHeight: 56 },
  high: { flex: 1, height: 64 },
});
