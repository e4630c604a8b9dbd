import { useCallback, useState } from "react";
import { StyleSheet, View } from "react-native";
import { getSession } from "../../session/session";
import { getShiftStatus } from "../../shop/drawer/shiftGuard";
import type { Attendance } from "../../shop/drawer/shiftLog";
import { type ClockDirection, clockWithPin, loadAttendance } from "../../shop/shifts/attendance";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { Foot } from "../../ui/Foot";
import { joinTexts } from "../../ui/joinTexts";
import { Keypad } from "../../ui/Keypad";
import { type ActionMessage, MessageLine } from "../../ui/MessageLine";
import { PinField } from "../../ui/PinField";
import { Screen } from "../../ui/Screen";
import { ScrollColumn } from "../../ui/ScreenWithSideColumn";
import { SideColumn } from "../../ui/SideColumn";
import { colors, useHasSideColumn, useIsLowWindow, useIsWide } from "../../ui/theme";
import { useBusy } from "../../ui/useBusy";
import { useFreshData } from "../../ui/useFreshData";
import { useIsSettled } from "../../ui/useIsSettled";
import { useLang } from "../../ui/useLang";
import { useOnFocus } from "../../ui/useOnFocus";
import { usePinEntry } from "../../ui/usePinEntry";
import { getOutletName, getUserName } from "../home/headerNames";
import { goBack, openRoute, previousRoute } from "../navigation";
import { AttendanceCards } from "./AttendanceCards";
import { AttendanceClock } from "./AttendanceClock";
import { ChangePinDialog } from "./ChangePinDialog";
import { KeypadLayout, useKeyHeight } from "./KeypadLayout";

const KEYS = ["1", "2", "3", "4", "5", "6", "7", "8", "9", "C", "0", "⌫"] as const;

const load = async () => ({ times: await loadAttendance(), shift: await getShiftStatus() });

type ClockMessage = ActionMessage & {
  /**
   * The user's times after clocking out. Past midnight, the stored attendance no longer counts as
   * today's.
   */
  times?: Attendance;
};

/** Staff clock in and out here, each with their own PIN. */
export function AttendanceScreen() {
  const { t } = useLang();
  const wide = useIsWide();
  const hasSideColumn = useHasSideColumn();
  // If the keypad is below the PIN field, a low window only has room for all buttons if the field's
  // title is shown in the place of the message.
  const isTight = useIsLowWindow() && (hasSideColumn || !wide);
  const keyHeight = useKeyHeight({ around: isTight ? 360 : 408, most: 88 });
  const { data, hasFailed, readAgain } = useFreshData(load);
  const [message, setMessage] = useState<ClockMessage | null>(null);
  const [isChangingPin, setIsChangingPin] = useState(false);
  const clearMessage = useCallback(() => setMessage(null), []);
  const pinEntry = usePinEntry(clearMessage);
  // Removes the message when the screen comes to the front again. Otherwise last night's clock-out
  // would look like today's.
  useOnFocus(clearMessage);
  const [busy, run] = useBusy();

  const { clockIn = null, clockOut = null } = message?.times ?? data?.times ?? {};
  const hasClockedOut = clockOut !== null;
  const isClockedIn = clockIn !== null && !hasClockedOut;
  const canContinue = isClockedIn || hasClockedOut;
  const isSettled = useIsSettled(canContinue);

  const clock = (direction: ClockDirection) =>
    run(async () => {
      // A refused PIN is cleared immediately. So a second tap finds the field empty, and is
      // ignored.
      if (message?.tone === "bad" && pinEntry.read() === "") return;
      const result = await clockWithPin(pinEntry.read(), direction);
      pinEntry.clear();
      if (!result.ok) return setMessage({ tone: "bad", text: result.message });
      // The PIN may be that of another staff member. The message then has their name.
      const staffName = result.name === getSession()?.name ? "" : result.name;
      const hasJustClockedOut = direction === "out" && staffName === "";
      setMessage({
        tone: "good",
        text: joinTexts([staffName, t("att_queued")]),
        ...(hasJustClockedOut && { times: { clockIn, clockOut: new Date().toISOString() } }),
      });
      readAgain();
    });

  const continueOrClockIn = () => {
    if (!isSettled) return;
    if (canContinue) openRoute(previousRoute() === "EndShift" ? "EndShift" : "Shift");
    else void clock("in");
  };

  const outlet = getOutletName();
  const shownMessage = hasFailed ? ({ tone: "bad", text: t("shift_db_error") } as const) : message;
  const entryTitle = (
    <AppText accessibilityRole="header" weight="bold" size={wide ? 18 : 15}>
      {t("att_pin_entry")}
    </AppText>
  );
  const entry = (
    <>
      {isTight ? null : entryTitle}
      <PinField
        look="boxes"
        ref={pinEntry.field}
        label={t("att_pin_entry")}
        value={pinEntry.pin}
        onChange={pinEntry.change}
        onSubmit={() => !canContinue && continueOrClockIn()}
      />
      <MessageLine message={shownMessage}>{isTight ? entryTitle : null}</MessageLine>
    </>
  );
  const keypad = (
    <>
      <Keypad
        isOnWhite
        keys={KEYS}
        keyHeight={keyHeight}
        gap={wide ? 8 : 6}
        onPress={pinEntry.press}
      />
      {/* This space is kept free without buttons, so that nothing moves when somebody clocks in or
          out. */}
      <View style={[styles.buttons, styles.wayOut]}>
        {isClockedIn ? (
          <>
            <AppButton disabled fullWidth={false} title={`${t("att_in")} ›`} style={styles.half} />
            <AppButton
              variant="danger"
              fullWidth={false}
              disabled={busy}
              title={`${t("att_out")} ›`}
              onPress={() => clock("out")}
              style={styles.half}
            />
          </>
        ) : null}
      </View>
    </>
  );
  const foot = (
    <Foot>
      <View style={styles.buttons}>
        <AppButton
          size="xl"
          variant="onNavy"
          fullWidth={false}
          title={t("att_exit")}
          onPress={() => openRoute("Dashboard")}
          style={styles.exit}
        />
        <AppButton
          size="xl"
          isOnNavy
          fullWidth={false}
          disabled={busy}
          title={canContinue ? t("att_after_shift") : `${t("att_in")} ›`}
          onPress={continueOrClockIn}
          style={styles.next}
        />
      </View>
    </Foot>
  );
  const stateKey = hasClockedOut ? "att_st_out" : isClockedIn ? "att_st_in" : "att_st_none";
  const staff = `${t("att_staff")} ${outlet} · ${t("c_cashier")} ${getUserName()}`;

  const work = (
    <>
      {wide ? (
        <View style={styles.head}>
          <AppText accessibilityRole="header" weight="bold" size={18}>
            {t("att_inout")}
          </AppText>
          <AppText size={15} color={colors.muted} style={styles.staff}>
            {staff}
          </AppText>
        </View>
      ) : (
        <AppText size={13} color={colors.muted} style={styles.centred}>
          {staff}
        </AppText>
      )}
      <AttendanceClock stateKey={stateKey} isHere={isClockedIn} />
      <AttendanceCards
        outlet={outlet}
        clockIn={clockIn}
        clockOut={clockOut}
        shift={data?.shift ?? null}
        onChangePin={() => setIsChangingPin(true)}
      />
    </>
  );

  return (
    <Screen title={t("title_attendance")} sub={`${outlet} · ${t("att_inout")}`} onBack={goBack}>
      {hasSideColumn ? (
        <View style={styles.columns}>
          <ScrollColumn>{work}</ScrollColumn>
          <SideColumn foot={foot}>
            {entry}
            {keypad}
          </SideColumn>
        </View>
      ) : (
        <>
          <KeypadLayout entry={entry} keypad={keypad} style={wide ? null : styles.phone}>
            {work}
          </KeypadLayout>
          {foot}
        </>
      )}
      {isChangingPin ? (
        <ChangePinDialog
          onClose={() => setIsChangingPin(false)}
          onChanged={(text) => {
            setIsChangingPin(false);
            setMessage({ tone: "good", text });
          }}
        />
      ) : null}
    </Screen>
  );
}

const styles = StyleSheet.create({
  columns: { flex: 1, flexDirection: "row" },
  phone: { gap: 8, paddingTop: 8 },
  head: { flexDirection: "row", alignItems: "center", justifyContent: "space-between", gap: 16 },
  staff: { flexShrink: 1, textAlign: "right" },
  centred: { textAlign: "center" },
  buttons: { flexDirection: "row", gap: 8 },
  wayOut: { height: 56 },
  half: { flex: 1, height: "100%" },
  exit: { width: 88 },
  next: { flex: 1 },
});
