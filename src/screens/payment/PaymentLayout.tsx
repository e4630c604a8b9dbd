import { type ReactElement, useState } from "react";
import { StyleSheet, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import type { PayParams } from "../../shop/orders/params";
import type { PayBillWithCollected } from "../../shop/payment/collected";
import { cashOfSplits } from "../../shop/payment/splitTenders";
import { methodForExtraLabel, shownTabs, tabForMethod } from "../../shop/payment/tenderChoices";
import type { PaymentTab } from "../../shop/posConfig/posBehavior";
import { useIsKeyboardOpen } from "../../ui/AboveKeyboard";
import { ChoiceChips } from "../../ui/ChoiceChips";
import { MoneyText } from "../../ui/Money";
import { NoticeBand } from "../../ui/NoticeBand";
import { Panel } from "../../ui/Panel";
import { FlatList, ScrollView } from "../../ui/scrolling";
import { colors, rp, SIDE_COLUMN_WIDTH, useHasSideColumn } from "../../ui/theme";
import type { Connectivity } from "../../ui/useConnectivity";
import { useLang } from "../../ui/useLang";
import { openRoute } from "../navigation";
import { usePaymentBlock } from "../sync/usePaymentBlock";
import { MemberOption } from "./MemberOption";
import { PayFoot } from "./PayFoot";
import { PayHeaderWithCancel } from "./PayHeaderWithCancel";
import { PayMethodTabs, useHasPayMethodTabs } from "./PayMethodTabs";
import { PaymentSummary } from "./PaymentSummary";
import { ProofCard } from "./ProofCard";
import { createCloseButton } from "./payTab";
import { TipBox } from "./TipBox";
import { useBillOnCustomerDisplay } from "./useBillOnCustomerDisplay";
import { useCardTab } from "./useCardTab";
import { useCashTab } from "./useCashTab";
import { useDepositTab } from "./useDepositTab";
import { useExtraPayMethods } from "./useExtraPayMethods";
import { useNothingDueTab } from "./useNothingDueTab";
import { useOngoingPayment } from "./useOngoingPayment";
import { useOnlineTab } from "./useOnlineTab";
import { usePaymentProof } from "./usePaymentProof";
import { usePaySettings } from "./usePaySettings";
import { usePayVoucher } from "./usePayVoucher";
import { useServerOrderId } from "./useServerOrderId";
import { useVoucherTenderTab } from "./useVoucherTenderTab";

type PaymentLayoutProps = {
  bill: PayBillWithCollected;
  /**
   * The route's parameters. The member screen gets them when it is opened from here, and passes
   * them back.
   */
  params: PayParams;
  /**
   * What guests have paid of the sale so far, and its total; null before the first payment, and if
   * the sale couldn't be read.
   */
  paid: { paid: number; total: number } | null;
  connectivity: Connectivity;
};

/** Takes payments for a bill until nothing is due any more. Each tab is a way to pay. */
export function PaymentLayout({ bill, params, paid, connectivity }: PaymentLayoutProps) {
  const { t } = useLang();
  const hasSideColumn = useHasSideColumn();
  const hasSideTabs = useHasPayMethodTabs();
  const isTyping = useIsKeyboardOpen();
  const syncBlock = usePaymentBlock();
  const isSyncBlocked = syncBlock !== null;
  const { switchedOff, takesVouchers, needsProof } = usePaySettings();
  const proof = usePaymentProof(needsProof);
  const pay = useOngoingPayment(bill, proof, isSyncBlocked);
  useBillOnCustomerDisplay(pay);
  const { isCovered } = pay.amounts;
  const tabs = isCovered ? [] : shownTabs(switchedOff);
  const [chosen, setChosen] = useState<PaymentTab>(() => tabForMethod(bill.method));
  const isSwitchedOff = switchedOff.includes(chosen);
  const tab = isSwitchedOff ? (tabs[0]?.id ?? "tunai") : chosen;
  const orderId = useServerOrderId(bill.salesNum);

  const views = {
    tunai: useCashTab(pay),
    nontunai: useCardTab(pay),
    online: useOnlineTab(pay, params),
    member: useDepositTab(pay, params),
    lainnya: useVoucherTenderTab(pay),
  };
  const nothingDueView = useNothingDueTab(pay);
  // Once enough was collected, the button of any tab closes the bill. But if the cashier enters
  // still more cash, the cash tab's own button stays, and its note shows the change.
  const closeButton = views[tab].note ? null : createCloseButton(pay, t);
  const view = isCovered ? nothingDueView : { ...views[tab], ...closeButton };

  const onExtraPayDone = (label: string, approvalCode?: string, approvedBy?: string) => {
    const method = methodForExtraLabel(label);
    if (method === "deposit") {
      if (views.member.pay.disabled) setChosen("member");
      else views.member.pay.press();
      return;
    }
    const detail = { ...(approvalCode && { approvalCode }), ...(approvedBy && { approvedBy }) };
    pay.close({ method, ...detail });
  };

  const collected = paid ? (
    <NoticeBand
      text={fillPlaceholders(t("pay_group_collected"), { p: rp(paid.paid), g: rp(paid.total) })}
    />
  ) : null;
  const blocked =
    syncBlock === "too-old" ? (
      <NoticeBand
        tone="next"
        text={`${t("sync.blocked")} - ${t("sync.openSync")}`}
        onPress={() => openRoute("Sync")}
      />
    ) : null;
  const voucher = usePayVoucher(pay, takesVouchers);
  const tip = pay.takesTips && !bill.isShare ? <TipBox {...pay} /> : null;
  const photo = needsProof ? <ProofCard proof={proof} /> : null;
  const hint = view.hint ? (
    <MoneyText text={view.hint} color={colors.muted} style={styles.hint} />
  ) : null;
  const { online } = connectivity;
  const hasExtra = !isSyncBlocked && !isCovered;
  const extraPay = useExtraPayMethods({
    orderId,
    asked: bill.method,
    online,
    onDone: onExtraPayDone,
  });
  const extra = hasExtra ? extraPay.section : null;
  const top = <PayHeaderWithCancel pay={pay} connectivity={connectivity} />;
  const { remaining, change } = pay.amounts;
  const placeholders = { c: rp(change), t: rp(cashOfSplits(pay.state.tenders)) };
  const note = view.note || (change > 0 ? fillPlaceholders(t("pay_change_is"), placeholders) : "");
  const foot = <PayFoot remaining={remaining} {...view} note={note} />;

  const tabRow = (
    <ChoiceChips
      isOnGround
      choices={tabs.map(({ id }) => id)}
      labelOf={(id) => t(tabs.find((each) => each.id === id)?.shortKey ?? "pay_tab_cash")}
      chosen={tab}
      onChoose={setChosen}
    />
  );

  const renderList = (above: ReactElement, below: ReactElement | null) => (
    <FlatList
      data={view.members?.list ?? []}
      keyExtractor={({ id }) => id}
      renderItem={({ item }) => (
        <MemberOption
          member={item}
          isChosen={item.id === view.members?.chosenId}
          onPress={() => view.members?.onChoose(item)}
        />
      )}
      ListHeaderComponent={above}
      ListFooterComponent={below}
      initialNumToRender={10}
      windowSize={5}
      removeClippedSubviews={false}
      style={[styles.list, !hasSideTabs && styles.page]}
      contentContainerStyle={hasSideTabs ? null : styles.column}
    />
  );

  const work = hasSideTabs ? (
    <View style={styles.work}>
      {blocked}
      <View style={styles.tenders}>
        {isCovered ? null : <PayMethodTabs tabs={tabs} chosen={tab} onChoose={setChosen} />}
        {/* The title and the extra ways to pay are hidden while the keyboard is open. Otherwise there
            would be no room for the text field and the members found. */}
        <Panel title={isTyping ? undefined : view.title} style={styles.panel}>
          {renderList(<View style={styles.above}>{view.panel}</View>, hint)}
        </Panel>
      </View>
      {isTyping ? null : extra}
    </View>
  ) : (
    renderList(
      <View style={styles.above}>
        {blocked}
        {hasSideColumn ? null : (
          <>
            {collected}
            {voucher}
            {tip}
            <PaymentSummary {...pay} />
          </>
        )}
        {tabRow}
        {view.panel}
        {hasSideColumn ? null : photo}
      </View>,
      <View style={styles.below}>
        {view.members?.more}
        {hint}
        {extra}
      </View>,
    )
  );
  return (
    <>
      {top}
      <View style={[styles.list, hasSideColumn && styles.columns]}>
        {work}
        {hasSideColumn ? (
          <View style={styles.paper}>
            <ScrollView style={styles.list} contentContainerStyle={styles.reading}>
              <View style={styles.above}>
                {voucher}
                {collected}
                {tip}
                {photo}
              </View>
              <PaymentSummary {...pay} />
            </ScrollView>
            {foot}
          </View>
        ) : (
          foot
        )}
      </View>
      {pay.pinPrompt.dialog}
      {hasExtra ? extraPay.dialogs : null}
    </>
  );
}

const styles = StyleSheet.create({
  list: { flex: 1 },
  // The same colour as the panel beside the side tabs.
  page: { backgroundColor: colors.card },
  column: { paddingTop: 8, paddingHorizontal: 16 },
  above: { gap: 10, paddingBottom: 8 },
  below: { gap: 16, paddingTop: 4, paddingBottom: 16 },
  hint: { lineHeight: 20 },
  columns: { flexDirection: "row" },
  work: { flex: 1, gap: 16, padding: 16 },
  tenders: { flex: 1, flexDirection: "row", gap: 16 },
  panel: { flex: 1 },
  paper: {
    width: SIDE_COLUMN_WIDTH,
    backgroundColor: colors.card,
    borderLeftWidth: 1,
    borderColor: colors.line,
  },
  // Puts the sums at the bottom, right above the foot with the amount due.
  reading: { flexGrow: 1, justifyContent: "space-between", padding: 16, paddingRight: 20 },
});
