import { useState } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { fill } from "../../base/i18n/fill";
import { getCachedCurrency } from "../../base/money/currency";
import { sebut } from "../../base/money/inWords";
import { readTypedAmount, showTypedAmount } from "../../base/money/typedAmount";
import { getSessionUser } from "../../session/session";
import { findLastShift, hasAnyOpenShift, hasClockedInToday } from "../../shop/drawer/shiftLog";
import { getWorkforceGates } from "../../shop/posConfig/posSettings";
import { openShift } from "../../shop/shifts/openShift";
import type { Refusal } from "../../shop/shifts/shiftPin";
import { AmountField } from "../../ui/AmountField";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { Foot } from "../../ui/Foot";
import { MoneyText } from "../../ui/Money";
import { NoticeBand } from "../../ui/NoticeBand";
import { Panel } from "../../ui/Panel";
import { Paper } from "../../ui/Paper";
import { PinPadSheet } from "../../ui/PinPadSheet";
import { TextLink } from "../../ui/TextLink";
import { colors, rp, useIsWide } from "../../ui/theme";
import { useBusy } from "../../ui/useBusy";
import { useFreshData } from "../../ui/useFreshData";
import { useLang } from "../../ui/useLang";
import { MainScreen } from "../home/MainScreen";
import { openRoute, startNewOrder } from "../navigation";
import { AmountCards } from "./AmountCards";
import { ClockInFirst } from "./ClockInFirst";
import { LastShift } from "./LastShift";
import { NoteField } from "./NoteField";
import { ReviewCard } from "./ReviewCard";
import { RunningShift } from "./RunningShift";
import { SmallNote } from "./SmallNote";
import { usePinAsked } from "./usePinAsked";

const FLOATS = {
  IDR: { chips: [50_000, 100_000, 200_000, 500_000, 1_000_000], cap: 10_000_000 },
  AUD: { chips: [20, 50, 100, 200, 500], cap: 10_000 },
};

const load = async () => ({
  gates: await getWorkforceGates(),
  last: await findLastShift(),
  isOpen: await hasAnyOpenShift(),
  hasClockedIn: await hasClockedInToday(getSessionUser() ?? ""),
});

/** Before anything is sold, somebody counts the drawer and opens the shift with their PIN. */
export function ShiftScreen() {
  const { t, lang } = useLang();
  const wide = useIsWide();
  const { data } = useFreshData(load);
  const [typed, setTyped] = useState("");
  const [note, setNote] = useState("");
  const [isAsking, setIsAsking] = useState(false);
  const [refusal, setRefusal] = useState<Refusal | null>(null);
  const { asksSupervisor, noteRefusal } = usePinAsked();
  const [busy, run] = useBusy();

  const { chips, cap } = FLOATS[getCachedCurrency().code === "AUD" ? "AUD" : "IDR"];
  const amount = readTypedAmount(typed);
  const inWords = lang === "id" ? `${sebut(amount)} rupiah` : rp(amount);

  const confirm = (pin: string) =>
    run(async () => {
      setRefusal(null);
      const result = await openShift({ pin, openingCash: amount, note });
      if (!result.ok) {
        noteRefusal(result);
        if (result.needsAttendance) setIsAsking(false);
        return setRefusal(result);
      }
      setIsAsking(false);
      startNewOrder();
    });

  const pinHints = [
    asksSupervisor ? "" : t("shf_pin_hint"),
    `${t("shf_cash_open")} ${rp(amount)}`,
    data?.gates.requirePinForPos ? t("shf_policy_pin") : "",
  ];

  const float = (
    <Panel title={t("shf_cash_open")}>
      <View style={styles.hints}>
        <AppText size={15} color={colors.muted}>
          {t("shf_cash_hint")}
        </AppText>
        {data?.gates.requireCashRegisterForPos ? (
          <AppText color={colors.muted}>{t("shf_policy_cash")}</AppText>
        ) : null}
      </View>
      <AmountField
        label={t("shf_cash_open")}
        value={showTypedAmount(typed)}
        onChangeText={setTyped}
      />
      <MoneyText
        text={amount > 0 ? inWords : t("shf_zero_hint")}
        weight={amount > 0 ? "semibold" : "regular"}
        size={wide ? 18 : 15}
        color={amount > 0 ? colors.text : colors.muted}
        style={styles.inWords}
      />
      <AmountCards
        amounts={chips}
        chosen={amount}
        onAdd={(chip) => setTyped(String(Math.min(amount + chip, cap)))}
      />
      <MoneyText text={fill(t("shf_chip_hint"), { m: rp(cap) })} size={13} color={colors.muted} />
    </Panel>
  );
  const opening = (
    <>
      <SmallNote text={t("shf_offline_recon")} />
      <NoteField title={t("shf_note_open")} value={note} onChange={setNote} />
    </>
  );
  // A supervisor's PIN opens the shift of whoever is signed in.
  const isAbsent = data?.hasClockedIn === false;
  const isHeldUp = asksSupervisor && isAbsent;
  const mustClockIn = isHeldUp || refusal?.needsAttendance === true;
  const attendanceLink =
    isAbsent && !mustClockIn ? (
      <TextLink
        title={t("shf_att_link")}
        color={colors.blueDark}
        onPress={() => openRoute("Attendance")}
        style={styles.link}
      />
    ) : null;
  const foot = (
    <Foot>
      <AppButton
        size="xl"
        isOnNavy
        disabled={amount === 0 || isHeldUp}
        title={amount > 0 ? `${t("shf_open_btn")} · ${rp(amount)}` : t("shf_fill_cash")}
        onPress={() => {
          setRefusal(null);
          setIsAsking(true);
        }}
      />
    </Foot>
  );
  const message = mustClockIn ? (
    <ClockInFirst text={t("shf_att_link")} onLeave={() => setRefusal(null)} />
  ) : refusal && !isAsking ? (
    <NoticeBand isFlat tone="red" text={refusal.message} />
  ) : null;

  return (
    <MainScreen title={t(data?.isOpen ? "nav_shift" : "shf_open_title")}>
      {data?.isOpen ? (
        <RunningShift shift={data.last} />
      ) : wide ? (
        <View style={styles.columns}>
          <ScrollView
            contentContainerStyle={styles.wideContent}
            keyboardShouldPersistTaps="handled"
          >
            {float}
            {opening}
          </ScrollView>
          <Paper
            foot={
              <>
                {attendanceLink ? <View style={styles.above}>{attendanceLink}</View> : null}
                {message}
                {foot}
              </>
            }
          >
            {data ? <LastShift shift={data.last} /> : null}
            <ReviewCard />
          </Paper>
        </View>
      ) : (
        <>
          <ScrollView contentContainerStyle={styles.content} keyboardShouldPersistTaps="handled">
            <ReviewCard />
            {float}
            {data ? (
              <Panel>
                <LastShift shift={data.last} />
              </Panel>
            ) : null}
            {opening}
            {attendanceLink}
          </ScrollView>
          {message}
          {foot}
        </>
      )}
      {isAsking ? (
        <PinPadSheet
          title={t(asksSupervisor ? "exit_pin_title" : "shf_pin_title")}
          hints={pinHints.filter(Boolean)}
          error={refusal?.message ?? ""}
          busy={busy}
          onSubmit={confirm}
          onClose={() => setIsAsking(false)}
        />
      ) : null}
    </MainScreen>
  );
}

const styles = StyleSheet.create({
  columns: { flex: 1, flexDirection: "row" },
  wideContent: { gap: 12, padding: 16 },
  content: { gap: 12, padding: 12 },
  hints: { gap: 2, marginTop: -6 },
  inWords: { textAlign: "right" },
  above: { paddingHorizontal: 20, borderTopWidth: 1, borderColor: colors.line },
  link: { alignItems: "flex-start" },
});
