import { useMemo } from "react";
import { StyleSheet, View } from "react-native";
import { getApiMode } from "../../backend/api/apiMode";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import type { EarlierTender, TenderParams } from "../../shop/orders/params";
import { buildFinalPayment } from "../../shop/payment/buildFinalPayment";
import { type PayBill, readPayBill } from "../../shop/payment/payBill";
import { qrisAcquirerKey, qrisReference } from "../../shop/payment/qrisCode";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { Foot } from "../../ui/Foot";
import { Wallet } from "../../ui/icons";
import { NoticeBand } from "../../ui/NoticeBand";
import { Screen } from "../../ui/Screen";
import { ScreenWithSideColumn, ScrollColumn } from "../../ui/ScreenWithSideColumn";
import { TotalRow } from "../../ui/TotalRow";
import { colors, radius, rp } from "../../ui/theme";
import { useConnectivity } from "../../ui/useConnectivity";
import { useLang } from "../../ui/useLang";
import { goBack, useRouteParams } from "../navigation";
import { CancelPaymentBar } from "./CancelPaymentBar";
import { CannotPayNotice } from "./CannotPayNotice";
import { PaymentInstructions } from "./PaymentInstructions";
import { QrisCard } from "./QrisCard";
import { useLeaveQris } from "./useLeaveQris";
import { usePaymentClientId } from "./usePaymentClientId";
import { usePaymentCommit } from "./usePaymentCommit";
import { useQrisStatus } from "./useQrisStatus";

const NO_PARAMS: TenderParams = {};

/**
 * Takes the amount that is still due by QRIS. The screen asks the backend regularly whether the
 * guest has paid.
 */
export function QrisScreen() {
  const { t } = useLang();
  const params = useRouteParams<"Qris">() ?? NO_PARAMS;
  const bill = useMemo(() => readPayBill(params), [params]);
  if (bill.total > 0) return <QrisPayment bill={bill} earlier={params.splits ?? []} />;
  return (
    <Screen title={t("qris_title")} onBack={goBack}>
      <CannotPayNotice
        icon={Wallet}
        title={t("qris_empty_total")}
        text={t("qris_empty_total_sub")}
      />
    </Screen>
  );
}

type QrisPaymentProps = { bill: PayBill; earlier: readonly EarlierTender[] };

function QrisPayment({ bill, earlier }: QrisPaymentProps) {
  const { t } = useLang();
  const clientId = usePaymentClientId(bill);
  const commit = usePaymentCommit();
  const amount = bill.total;
  const reference = qrisReference(amount);
  const sale = { amount, clientId, salesNum: bill.salesNum };
  const { online } = useConnectivity();
  const { status, isBusy, secondsLeft, checks, isAnswered, ...steps } = useQrisStatus(sale, () =>
    commit({
      ...buildFinalPayment(bill, earlier, clientId, { method: "qris" }),
      shown: { approvalCode: reference },
    }),
  );
  const leaving = useLeaveQris(status, isBusy);
  const mode = getApiMode();
  const isCutOff = mode === "real" && status !== "paid" && !(isAnswered ?? online !== false);

  const statusText = t(STATUS_TEXTS[status]);
  const mainButton = {
    waiting: { title: t("qris_check"), onPress: steps.check },
    checking: { title: t("qris_checking") },
    expired: { title: t("qris_new"), onPress: steps.renew },
    paid: { title: t("edc_save"), onPress: steps.bookAgain },
  }[status];
  const foot = (
    <Foot label={t("qris_total")} amount={amount}>
      <AppButton size="xl" isOnNavy disabled={isBusy && status !== "expired"} {...mainButton} />
    </Foot>
  );
  const summary = (
    <>
      <AppText accessibilityRole="header" weight="bold" size={18}>
        {t("qris_summary")}
      </AppText>
      <View style={styles.rows}>
        <TotalRow size={16} label={t("qris_nominal")} amount={amount} />
        <TotalRow size={16} label={t("qris_ref")} amount={reference} />
        <TotalRow size={16} label={t("qris_method")} amount={t(qrisAcquirerKey(amount))} />
        <TotalRow size={16} label={t("qris_status")} amount={statusText} />
      </View>
    </>
  );
  return (
    <Screen
      title={t("qris_title")}
      onBack={leaving.back}
      right={
        <View style={[styles.status, status === "paid" && styles.paid]}>
          <AppText weight="semibold" size={13} color={colors.white}>
            {statusText}
          </AppText>
        </View>
      }
    >
      {leaving.step === "stays" ? null : (
        <CancelPaymentBar
          text={t("qris_exit")}
          isWaiting={leaving.step === "leaves"}
          onStay={leaving.stay}
          onLeave={leaving.leave}
        />
      )}
      <ScreenWithSideColumn paper={summary} foot={foot}>
        <ScrollColumn>
          {mode === "local" ? <NoticeBand text={t("qris_test_mode")} /> : null}
          {isCutOff ? <NoticeBand tone="red" text={t("qris_cut_off")} /> : null}
          <QrisCard sale={sale} status={status} secondsLeft={secondsLeft} />
          <AppText size={13} color={colors.muted}>
            {fillPlaceholders(t("qris_meta"), { t: rp(amount), c: checks })}
          </AppText>
          <PaymentInstructions text={t("qris_steps")} />
        </ScrollColumn>
      </ScreenWithSideColumn>
    </Screen>
  );
}

const STATUS_TEXTS = {
  waiting: "qris_wait",
  checking: "qris_checking",
  paid: "qris_paid",
  expired: "qris_expired",
} as const;

const styles = StyleSheet.create({
  rows: { gap: 8 },
  status: {
    justifyContent: "center",
    height: 28,
    paddingHorizontal: 12,
    borderRadius: radius.pill,
    backgroundColor: colors.navyDark,
  },
  paid: { backgroundColor: colors.greenDark },
});
