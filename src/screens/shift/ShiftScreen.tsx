import { ScrollView, StyleSheet, View } from "react-native";
import { getSessionUser } from "../../session/session";
import { findLastShift, hasAnyOpenShift, hasClockedInToday } from "../../shop/drawer/shiftLog";
import { getWorkforceGates } from "../../shop/posConfig/posSettings";
import { Panel } from "../../ui/Panel";
import { Paper } from "../../ui/Paper";
import { PinPadSheet } from "../../ui/PinPadSheet";
import { TextLink } from "../../ui/TextLink";
import { colors, rp, useIsWide } from "../../ui/theme";
import { useFreshData } from "../../ui/useFreshData";
import { useLang } from "../../ui/useLang";
import { MainScreen } from "../home/MainScreen";
import { openRoute } from "../navigation";
import { LastShift } from "./LastShift";
import { NoteField } from "./NoteField";
import { OpeningFloat } from "./OpeningFloat";
import { OpeningFoot } from "./OpeningFoot";
import { ReviewCard } from "./ReviewCard";
import { RunningShift } from "./RunningShift";
import { SmallNote } from "./SmallNote";
import { type Opening, useOpening } from "./useOpening";

const load = async () => ({
  gates: await getWorkforceGates(),
  last: await findLastShift(),
  isOpen: await hasAnyOpenShift(),
  hasClockedIn: await hasClockedInToday(getSessionUser() ?? ""),
});

type ShiftData = Awaited<ReturnType<typeof load>>;

/** Before anything is sold, somebody counts the drawer and opens the shift with their PIN. */
export function ShiftScreen() {
  const { t } = useLang();
  const { data } = useFreshData(load);
  const opening = useOpening(data?.hasClockedIn === false);
  const pinHints = [
    opening.asksSupervisor ? "" : t(opening.isCutOff ? "shf_pin_cut_off" : "shf_pin_hint"),
    `${t("shf_cash_open")} ${rp(opening.amount)}`,
    data?.gates.requirePinForPos ? t("shf_policy_pin") : "",
  ];
  return (
    <MainScreen title={t(data?.isOpen ? "nav_shift" : "shf_open_title")}>
      {data?.isOpen ? (
        <RunningShift shift={data.last} />
      ) : (
        <OpeningForm data={data} opening={opening} />
      )}
      {opening.isAsking ? (
        <PinPadSheet
          title={t(opening.asksSupervisor ? "exit_pin_title" : "shf_pin_title")}
          hints={pinHints.filter(Boolean)}
          error={opening.message}
          busy={opening.busy}
          onSubmit={opening.confirm}
          onClose={opening.stopAsking}
        />
      ) : null}
    </MainScreen>
  );
}

function OpeningForm({ data, opening }: { data: ShiftData | null; opening: Opening }) {
  const { t } = useLang();
  const wide = useIsWide();
  const float = (
    <OpeningFloat opening={opening} isRequired={data?.gates.requireCashRegisterForPos === true} />
  );
  const note = (
    <>
      <SmallNote text={t("shf_offline_recon")} />
      <NoteField title={t("shf_note_open")} value={opening.note} onChange={opening.setNote} />
    </>
  );
  const last = data ? <LastShift shift={data.last} /> : null;
  const attendanceLink =
    data?.hasClockedIn === false && !opening.mustClockIn ? (
      <TextLink
        title={t("shf_att_link")}
        color={colors.blueDark}
        onPress={() => openRoute("Attendance")}
        style={styles.link}
      />
    ) : null;
  const foot = <OpeningFoot opening={opening} />;

  return wide ? (
    <View style={styles.columns}>
      <ScrollView contentContainerStyle={styles.wideContent} keyboardShouldPersistTaps="handled">
        {float}
        {note}
      </ScrollView>
      <Paper
        foot={
          <>
            {attendanceLink ? <View style={styles.above}>{attendanceLink}</View> : null}
            {foot}
          </>
        }
      >
        {last}
        <ReviewCard />
      </Paper>
    </View>
  ) : (
    <>
      <ScrollView contentContainerStyle={styles.content} keyboardShouldPersistTaps="handled">
        <ReviewCard />
        {float}
        {last ? <Panel>{last}</Panel> : null}
        {note}
        {attendanceLink}
      </ScrollView>
      {foot}
    </>
  );
}

const styles = StyleSheet.create({
  columns: { flex: 1, flexDirection: "row" },
  wideContent: { gap: 12, padding: 16 },
  content: { gap: 12, padding: 12 },
  above: { paddingHorizontal: 20, borderTopWidth: 1, borderColor: colors.line },
  link: { alignItems: "flex-start" },
});
