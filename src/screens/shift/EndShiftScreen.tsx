import { useEffect, useState } from "react";
import { Keyboard, StyleSheet, View } from "react-native";
import { logAndReturn } from "../../base/failures";
import { formatTypedAmount, readTypedAmount } from "../../base/money/typedAmount";
import { getSessionUserId } from "../../session/session";
import { hasEverClockedIn } from "../../shop/drawer/shiftLog";
import { closeShift } from "../../shop/shifts/closeShift";
import { calculateExpectedCash, loadShiftCash, type ShiftCash } from "../../shop/shifts/shiftCash";
import { onPulled, pullMaster } from "../../sync/pull/pullMaster";
import { AmountField } from "../../ui/AmountField";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { Foot } from "../../ui/Foot";
import { Keypad } from "../../ui/Keypad";
import { NoticeBand } from "../../ui/NoticeBand";
import { Panel } from "../../ui/Panel";
import { PinKeypadDialog } from "../../ui/PinKeypadDialog";
import { Screen } from "../../ui/Screen";
import { ScrollColumn } from "../../ui/ScreenWithSideColumn";
import { SideColumn } from "../../ui/SideColumn";
import { TextLink } from "../../ui/TextLink";
import { colors, rp, useHasSideColumn, useIsLowWindow, useIsWide } from "../../ui/theme";
import { useBusy } from "../../ui/useBusy";
import { useFreshData } from "../../ui/useFreshData";
import { useLang } from "../../ui/useLang";
import { useRequestSignal } from "../../ui/useRequestSignal";
import { goBack, openRoute } from "../navigation";
import { CashDifferenceBand, cashDifferenceText } from "./CashDifferenceBand";
import { CashSummary } from "./CashSummary";
import { ClockInNotice } from "./ClockInNotice";
import { ConfirmShiftCloseDialog } from "./ConfirmShiftCloseDialog";
import { KeypadLayout, useKeyHeight } from "./KeypadLayout";
import { NoteField } from "./NoteField";
import { useDrawerCount } from "./useDrawerCount";
import { useShiftPinRule } from "./useShiftPinRule";

const KEYS = ["1", "2", "3", "4", "5", "6", "7", "8", "9", "⌫", "0", "000"] as const;
const MAX_KEYED_DIGITS = 12;

const load = async () => ({
  cash: await loadShiftCash(),
  hasClockedIn: await hasEverClockedIn(getSessionUserId() ?? ""),
});

/**
 * Closes the shift. Staff count the cash in the drawer, and see how much it differs from the
 * expected cash.
 */
export function EndShiftScreen() {
  const { t } = useLang();
  const wide = useIsWide();
  const hasSideColumn = useHasSideColumn();
  // On a small phone, the keypad begins below the header, so a band above it would move the keys
  // under the finger. There, the difference takes the title's place, and notices are above the foot.
  const isSmallPhone = useIsLowWindow() && !wide;
  const keyHeight = useKeyHeight({ around: wide ? 276 : 308, most: 92 });
  const { data, hasFailed, readAgain } = useFreshData(load);
  useEffect(() => onPulled(readAgain), [readAgain]);
  // Pulls the latest sales, because another till may have corrected a cash payment of this till.
  useEffect(() => void pullMaster(["sales"]).catch(logAndReturn("pull the latest sales")), []);
  const cash = data?.cash ?? null;
  const { typed, note, setTyped, setNote } = useDrawerCount(cash && drawerKeyOf(cash));
  const [message, setMessage] = useState("");
  const [isRefused, setIsRefused] = useState(false);
  const [step, setStep] = useState<"count" | "confirm" | "pin">("count");
  const { asksSupervisor, isCutOff, noteRefusal } = useShiftPinRule();
  const [busy, run] = useBusy();
  const nextSignal = useRequestSignal();

  const isCounted = typed !== "";
  const countedCash = readTypedAmount(typed);
  const expected = cash ? calculateExpectedCash(cash) : undefined;
  const difference = countedCash - (expected ?? 0);

  const changeTyped = (next: (before: string) => string) => {
    setTyped(next);
    setMessage("");
  };
  const press = (key: (typeof KEYS)[number]) =>
    changeTyped((before) => {
      // Removes the last character that is shown. The typed text may have more.
      if (key === "⌫") return formatTypedAmount(before).slice(0, -1);
      return before.length < MAX_KEYED_DIGITS ? before + key : before;
    });
  const askClose = () => {
    setIsRefused(false);
    setMessage(isCounted ? "" : t("endshift_cash_first"));
    if (isCounted) return setStep("confirm");
    // On phones, the system keyboard would hide the message and the keypad.
    Keyboard.dismiss();
  };
  const confirm = (pin: string, counted: ShiftCash) =>
    run(async () => {
      setMessage("");
      const signal = nextSignal();
      const isWanted = () => !signal.aborted;
      const result = await closeShift({ pin, isWanted, cash: counted, countedCash, note });
      if (!result.ok) {
        if (!isWanted()) return;
        noteRefusal(result);
        if (result.needsAttendance) {
          setIsRefused(true);
          return setStep("count");
        }
        return setMessage(result.message);
      }
      setStep("count");
      openRoute("Shift");
    });

  const title = t("end_cash_real");
  const countField = (
    <AmountField
      hasKeypad
      label={title}
      value={formatTypedAmount(typed)}
      onChangeText={(text) => changeTyped(() => text)}
    />
  );
  const keypad = (
    <Keypad isOnWhite keys={KEYS} keyHeight={keyHeight} gap={wide ? 8 : 6} onPress={press} />
  );
  const noteField = <NoteField title={t("end_note_out")} value={note} onChange={setNote} />;
  const recapLink = (
    <TextLink
      title={t("end_recap_first")}
      color={colors.blueDark}
      onPress={() => openRoute("Recap")}
      style={styles.link}
    />
  );
  const hasNoOpenShift = cash !== null && !cash.openShift;
  const problem = hasFailed
    ? t("shift_db_error")
    : (step === "pin" ? "" : message) || (hasNoOpenShift ? t("endshift_no_open") : "");
  // A supervisor's PIN closes the shift for the signed-in user, who must have clocked in for that.
  const mustClockIn = asksSupervisor && !hasNoOpenShift && data?.hasClockedIn === false;
  const notice = problem ? (
    <NoticeBand tone="red" isFlat={hasSideColumn || isSmallPhone} text={problem} />
  ) : mustClockIn || isRefused ? (
    <ClockInNotice text={t("endshift_no_attendance")} onLeave={() => setIsRefused(false)} />
  ) : null;
  const hasResult = isCounted && cash !== null;
  const result =
    notice ??
    (hasResult ? <CashDifferenceBand difference={difference} isFlat={hasSideColumn} /> : null);
  const pinHints = [
    ...(asksSupervisor ? [] : [t(isCutOff ? "shf_pin_cut_off" : "end_pin_hint")]),
    `${t("end_expected")} ${rp(expected ?? 0)}`,
    `${t("end_counted")} ${rp(countedCash)}`,
    cashDifferenceText(difference),
  ];
  const foot = (
    <Foot label={t("end_expected")} amount={expected}>
      <AppButton
        size="xl"
        variant="end"
        isOnNavy
        disabled={!cash?.openShift || mustClockIn}
        title={t("end_close_btn")}
        onPress={askClose}
      />
    </Foot>
  );

  return (
    <Screen title={t("title_close")} onBack={goBack}>
      {hasSideColumn ? (
        <View style={styles.columns}>
          <ScrollColumn style={styles.apart}>
            <Panel title={title}>
              {countField}
              {keypad}
            </Panel>
            {noteField}
          </ScrollColumn>
          <SideColumn
            foot={
              <>
                <View style={styles.above}>{recapLink}</View>
                {result}
                {foot}
              </>
            }
          >
            <CashSummary cash={cash} />
          </SideColumn>
        </View>
      ) : (
        <>
          <KeypadLayout
            entry={
              <>
                {isSmallPhone ? null : result}
                <AppText accessibilityRole="header" weight="bold" size={15}>
                  {isSmallPhone && hasResult ? cashDifferenceText(difference) : title}
                </AppText>
                {countField}
              </>
            }
            keypad={keypad}
          >
            <Panel>
              <CashSummary cash={cash} />
            </Panel>
            {noteField}
            {recapLink}
          </KeypadLayout>
          {isSmallPhone ? notice : null}
          {foot}
        </>
      )}
      {step === "confirm" && cash ? (
        <ConfirmShiftCloseDialog
          expected={calculateExpectedCash(cash)}
          counted={countedCash}
          onCancel={() => setStep("count")}
          onContinue={() => setStep("pin")}
        />
      ) : null}
      {step === "pin" && cash ? (
        <PinKeypadDialog
          title={t(asksSupervisor ? "exit_pin_title" : "shf_pin_title")}
          hints={pinHints}
          error={message}
          busy={busy}
          onSubmit={(pin) => confirm(pin, cash)}
          onClose={() => {
            nextSignal();
            setStep("count");
          }}
        />
      ) : null}
    </Screen>
  );
}

const drawerKeyOf = (cash: ShiftCash) =>
  [getSessionUserId(), cash.openShift?.id, calculateExpectedCash(cash)].join(" ");

const styles = StyleSheet.create({
  columns: { flex: 1, flexDirection: "row" },
  apart: { gap: 16 },
  above: { paddingHorizontal: 20, borderTopWidth: 1, borderColor: colors.line },
  link: { alignItems: "flex-start" },
});
