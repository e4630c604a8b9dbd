import { useEffect, useState } from "react";
import { StyleSheet, View } from "react-native";
import { askForConfirmation } from "../../base/alerts";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { readTypedAmount } from "../../base/money/typedAmount";
import { tillBlockText } from "../../shop/drawer/tillBlock";
import { fetchErpDepositBalance } from "../../shop/members/depositBalance";
import { readDepositBalance } from "../../shop/members/memberBalances";
import { persistTopup } from "../../shop/members/topUp";
import type { TopupDepositParams } from "../../shop/orders/params";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { Foot } from "../../ui/Foot";
import { MoneyText } from "../../ui/Money";
import { NoticeBand } from "../../ui/NoticeBand";
import { Screen } from "../../ui/Screen";
import { ScreenWithSideColumn } from "../../ui/ScreenWithSideColumn";
import { ScrollView } from "../../ui/scrolling";
import { TotalRow } from "../../ui/TotalRow";
import { colors, rp, useHasSideColumn } from "../../ui/theme";
import { useBusy } from "../../ui/useBusy";
import { useConnectivity } from "../../ui/useConnectivity";
import { useLang } from "../../ui/useLang";
import { useSystemBack } from "../../ui/useSystemBack";
import { whenLoaded } from "../../ui/whenLoaded";
import { goBack, useRouteParams } from "../navigation";
import { returnFromTopUp } from "./memberRoutes";
import { QueuedTopUpNotice } from "./QueuedTopUpNotice";
import { TopUpDone } from "./TopUpDone";
import { EMPTY_TOP_UP, type TopUpDraft, TopUpFields, topUpAmounts } from "./TopUpFields";

const NO_PARAMS: TopupDepositParams = {};

/** Tops up a member's deposit, with any payment method. */
export function TopupDepositScreen() {
  const { t } = useLang();
  const hasSideColumn = useHasSideColumn();
  const { online } = useConnectivity();
  const params = useRouteParams<"TopupDeposit">() ?? NO_PARAMS;
  const { nama = "", saldo = 0 } = params;
  const memberId = params.memberId?.trim() ?? "";
  const { before, server } = useBalances(memberId, saldo);
  const [draft, setDraft] = useState(EMPTY_TOP_UP);
  const [message, setMessage] = useState("");
  const [step, setStep] = useState<"form" | "asking" | "saving" | "done">("form");
  const [, run] = useBusy();

  const amount = readTypedAmount(draft.typed);
  const after = before + amount;
  const isValid = memberId !== "" && amount >= topUpAmounts().least;
  const who = [nama, memberId].filter(Boolean).join(" - ");

  const submit = async () => {
    const block = await tillBlockText();
    setMessage(block);
    if (block) return;
    const { method, note } = draft;
    const placeholders = { a: rp(amount), m: method, n: nama || memberId, s: rp(after) };
    setStep("asking");
    const message = fillPlaceholders(t("top_confirm_msg"), placeholders);
    const isConfirmed = await askForConfirmation(
      t("top_confirm_title"),
      message,
      t("top_confirm_go"),
    );
    if (!isConfirmed) return setStep("form");
    setStep("saving");
    await persistTopup({ memberId, amount, method, note });
    setStep("done");
  };
  const returnToMember = () =>
    returnFromTopUp(params, { memberId, saldoBaru: after, topupNominal: amount });
  const handleBack = () => {
    if (step === "done") returnToMember();
    // Back does nothing while the top-up is being saved. Otherwise the user wouldn't see its
    // result.
    else if (step === "form") goBack();
  };
  useSystemBack(handleBack);

  const header = { title: t("top_title"), sub: who, onBack: handleBack };
  if (step === "done") {
    return (
      <Screen {...header}>
        <TopUpDone
          who={who}
          amount={amount}
          before={before}
          after={after}
          method={draft.method}
          onReturn={returnToMember}
        />
      </Screen>
    );
  }

  const member = (
    <View style={styles.member}>
      {nama ? (
        <AppText weight="bold" size={18} numberOfLines={1}>
          {nama}
        </AppText>
      ) : null}
      {memberId ? (
        <MoneyText
          text={`${memberId} - ${t("top_balance_before")} ${rp(before)}`}
          size={15}
          color={colors.muted}
        />
      ) : null}
      {/* Its space is kept until the balance has loaded, so that nothing moves. */}
      <MoneyText
        text={server === null ? "" : `${t("mem_erp_balance")}: ${rp(server)}`}
        size={15}
        color={colors.muted}
        style={styles.server}
      />
    </View>
  );
  const notices = (
    <>
      {step === "form" ? <QueuedTopUpNotice memberId={memberId} /> : null}
      {online === false ? <NoticeBand text={t("top_queued")} /> : null}
      {memberId ? null : <NoticeBand tone="red" text={t("top_member_missing")} />}
    </>
  );
  const change = (next: TopUpDraft) => {
    // The amount can't be changed while the app asks for a confirmation or saves the top-up.
    if (step === "form") setDraft(next);
  };
  const fields = <TopUpFields draft={draft} onChange={change} isValid={isValid} />;
  const foot = (
    <>
      <View style={[styles.sum, hasSideColumn ? styles.wideSum : styles.edge]}>
        <View style={styles.part}>
          <TotalRow label={t("top_balance_before")} amount={before} />
        </View>
        <View style={styles.part}>
          <TotalRow label={t("top_amount")} amount={`+${rp(amount)}`} />
        </View>
      </View>
      {message ? <NoticeBand isFlat tone="red" text={message} /> : null}
      <Foot label={t("top_balance_after")} amount={after}>
        <AppButton
          size="xl"
          isOnNavy
          disabled={!isValid || step === "saving"}
          title={step === "saving" ? "..." : `${t("top_pay")} - ${rp(amount)}`}
          onPress={() => void run(submit)}
        />
      </Foot>
    </>
  );
  return (
    <Screen {...header}>
      <ScreenWithSideColumn paper={member} foot={foot}>
        <ScrollView
          style={hasSideColumn ? null : styles.white}
          contentContainerStyle={hasSideColumn ? styles.wideContent : styles.content}
        >
          {hasSideColumn ? null : member}
          {notices}
          {fields}
        </ScrollView>
      </ScreenWithSideColumn>
    </Screen>
  );
}

/**
 * Returns the member's deposit as stored on this device (`before`) and as the backend has it
 * (`server`). `server` is null until the backend has returned it.
 */
function useBalances(memberId: string, initialBalance: number) {
  const [before, setBefore] = useState(initialBalance);
  const [server, setServer] = useState<number | null>(null);
  useEffect(
    () =>
      whenLoaded(readDepositBalance(memberId), (stored) => stored !== null && setBefore(stored)),
    [memberId],
  );
  useEffect(() => whenLoaded(fetchErpDepositBalance(memberId), setServer), [memberId]);
  return { before, server };
}

const styles = StyleSheet.create({
  white: { backgroundColor: colors.card },
  wideContent: { gap: 16, padding: 16 },
  content: { gap: 12, padding: 12 },
  member: { gap: 2 },
  server: { minHeight: 20 },
  sum: {
    flexDirection: "row",
    flexWrap: "wrap",
    columnGap: 32,
    rowGap: 4,
    paddingVertical: 10,
    paddingHorizontal: 16,
    backgroundColor: colors.card,
  },
  part: { flexGrow: 1, flexBasis: 300 },
  edge: { borderTopWidth: 1, borderColor: colors.line },
  wideSum: { rowGap: 8, paddingLeft: 16, paddingRight: 20 },
});
