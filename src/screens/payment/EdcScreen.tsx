import { useMemo, useRef, useState } from "react";
import { StyleSheet, type TextInput, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import type { TenderParams } from "../../shop/orders/params";
import { buildFinalPayment } from "../../shop/payment/buildFinalPayment";
import { readPayBill } from "../../shop/payment/payBill";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { Foot } from "../../ui/Foot";
import { Panel } from "../../ui/Panel";
import { Screen } from "../../ui/Screen";
import { ScreenWithSideColumn, ScrollColumn } from "../../ui/ScreenWithSideColumn";
import { TextLink } from "../../ui/TextLink";
import { TotalRow } from "../../ui/TotalRow";
import { colors, useHasSideColumn } from "../../ui/theme";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";
import { useSystemBack } from "../../ui/useSystemBack";
import { goBack, useRouteParams } from "../navigation";
import { ApprovalCodeField, CardDigitsField } from "./EdcFields";
import { type EdcMachineChoice, EdcMachinePicker } from "./EdcMachinePicker";
import { EdcStatus } from "./EdcStatus";
import { PaymentInstructions } from "./PaymentInstructions";
import { APPROVAL_DIGITS, useEdcPayment } from "./useEdcPayment";
import { usePaymentClientId } from "./usePaymentClientId";
import { usePaymentCommit } from "./usePaymentCommit";

const NO_PARAMS: TenderParams = {};

/**
 * Takes the amount that is still due by card. The bank's app on this device charges the card. If it
 * doesn't, the cashier uses a card machine (EDC) and types the approval code.
 */
export function EdcScreen() {
  const { t } = useLang();
  const hasSideColumn = useHasSideColumn();
  const params = useRouteParams<"Edc">() ?? NO_PARAMS;
  const bill = useMemo(() => readPayBill(params), [params]);
  const amount = bill.total;
  const clientId = usePaymentClientId(bill);
  const commit = usePaymentCommit();
  const [busy, run] = useBusy();
  const [chosen, setChosen] = useState<EdcMachineChoice>({ bank: "BCA", machine: "EDC-01" });
  const { bank, machine } = chosen;
  const cardPayment = useEdcPayment(amount);
  const { approvalCode, cardDigits } = cardPayment;
  const approvalField = useRef<TextInput>(null);

  const save = () =>
    run(() => {
      const closingTender = { method: `EDC ${bank}`, approvalCode };
      const payment = buildFinalPayment(bill, params.splits ?? [], clientId, closingTender);
      return commit({
        ...payment,
        cash: payment.grandTotal,
        change: 0,
        approvalCode,
        shown: { bank, terminal: machine, ...(cardDigits && { cardLast4: cardDigits }) },
      });
    });
  // Ignores Back while the payment is being saved. Otherwise the bill could be paid a second time.
  const handleBack = () => {
    if (!busy) goBack();
  };
  useSystemBack(handleBack);
  const noteCard = () => {
    cardPayment.noteCard();
    approvalField.current?.focus();
  };

  const steps = (
    <Panel title={fillPlaceholders(t("edc_hero"), { b: bank, t: machine })}>
      <PaymentInstructions text={t("edc_steps")} />
    </Panel>
  );
  const follow = (
    <AppText color={colors.muted} style={styles.follow}>
      {t("edc_follow")}
    </AppText>
  );
  const status = <EdcStatus {...cardPayment} onCardRead={noteCard} />;
  const approval = <ApprovalCodeField ref={approvalField} amount={amount} {...cardPayment} />;
  const details = (
    <>
      <EdcMachinePicker
        chosen={chosen}
        onChoose={(change) => setChosen((before) => ({ ...before, ...change }))}
      />
      <CardDigitsField amount={amount} chosen={chosen} {...cardPayment} />
    </>
  );
  const otherWay = (
    <TextLink
      title={`${t("edc_change")} ›`}
      color={colors.blueDark}
      onPress={handleBack}
      style={styles.link}
    />
  );
  const foot = (
    <Foot label={t("edc_nominal")} amount={amount}>
      <AppButton
        size="xl"
        isOnNavy
        disabled={busy || amount === 0 || approvalCode.length < APPROVAL_DIGITS}
        title={t("edc_save")}
        onPress={save}
      />
    </Foot>
  );
  return (
    <Screen title={t("edc_title")} sub={t("edc_sub")} onBack={handleBack}>
      <ScreenWithSideColumn
        paper={
          <>
            <AppText accessibilityRole="header" weight="bold" size={18}>
              {t("edc_summary")}
            </AppText>
            <View style={styles.rows}>
              <TotalRow size={16} label={t("edc_nominal")} amount={amount} />
              <TotalRow size={16} label={t("edc_terminal")} amount={`${bank} · ${machine}`} />
            </View>
            {follow}
            {approval}
          </>
        }
        foot={
          <>
            {hasSideColumn ? <View style={styles.above}>{otherWay}</View> : null}
            {foot}
          </>
        }
      >
        {hasSideColumn ? (
          <ScrollColumn>
            {steps}
            {status}
            {details}
          </ScrollColumn>
        ) : (
          <ScrollColumn>
            {follow}
            {status}
            <Panel>{approval}</Panel>
            {details}
            {steps}
            {otherWay}
          </ScrollColumn>
        )}
      </ScreenWithSideColumn>
    </Screen>
  );
}

const styles = StyleSheet.create({
  rows: { gap: 8 },
  follow: { lineHeight: 20 },
  above: { paddingHorizontal: 20, borderTopWidth: 1, borderColor: colors.line },
  link: { alignItems: "flex-start" },
});
