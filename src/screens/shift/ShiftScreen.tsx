import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { getSessionUserId } from "../../session/session";
import {
  findNewestShiftOfDevice,
  findOpenShift,
  hasClockedInToday,
} from "../../shop/drawer/shiftLog";
import { getWorkforceGates } from "../../shop/posConfig/posSettings";
import { Panel } from "../../ui/Panel";
import { PinKeypadDialog } from "../../ui/PinKeypadDialog";
import { ScrollColumn } from "../../ui/ScreenWithSideColumn";
import { SideColumn } from "../../ui/SideColumn";
import { TextLink } from "../../ui/TextLink";
import { colors, rp, useHasSideColumn } from "../../ui/theme";
import { useFreshData } from "../../ui/useFreshData";
import { useLang } from "../../ui/useLang";
import { ScreenWithDrawerMenu } from "../home/ScreenWithDrawerMenu";
import { openRoute } from "../navigation";
import { InfoHint } from "./InfoHint";
import { LastShift } from "./LastShift";
import { NoteField } from "./NoteField";
import { OpeningFloatForm } from "./OpeningFloatForm";
import { OpeningFoot } from "./OpeningFoot";
import { OpenShiftPanel } from "./OpenShiftPanel";
import { useCountReviewCard } from "./useCountReviewCard";
import { type ShiftOpeningForm, useShiftOpening } from "./useShiftOpening";

const load = async () => ({
  gates: await getWorkforceGates(),
  last: await findNewestShiftOfDevice(),
  isOpen: (await findOpenShift()) !== null,
  hasClockedIn: await hasClockedInToday(getSessionUserId() ?? ""),
});

type ShiftData = Awaited<ReturnType<typeof load>>;

/**
 * Opens a shift: staff count the cash in the drawer and confirm it with a PIN. While a shift is
 * open, the screen leads to closing it.
 */
export function ShiftScreen() {
  const { t } = useLang();
  const { data } = useFreshData(load);
  const opening = useShiftOpening(data?.hasClockedIn === false);
  const review = useCountReviewCard();
  const pinHints = [
    opening.asksSupervisor ? "" : t(opening.isCutOff ? "shf_pin_cut_off" : "shf_pin_hint"),
    `${t("shf_cash_open")} ${rp(opening.amount)}`,
    data?.gates.requirePinForPos ? t("shf_policy_pin") : "",
  ];
  return (
    <ScreenWithDrawerMenu title={t(data?.isOpen ? "nav_shift" : "shf_open_title")}>
      {data?.isOpen ? (
        <OpenShiftPanel shift={data.last} review={review} />
      ) : (
        <OpeningForm data={data} opening={opening} review={review} />
      )}
      {opening.isAsking ? (
        <PinKeypadDialog
          title={t(opening.asksSupervisor ? "exit_pin_title" : "shf_pin_title")}
          hints={pinHints.filter(Boolean)}
          error={opening.message}
          busy={opening.busy}
          onSubmit={opening.confirm}
          onClose={opening.stopAsking}
        />
      ) : null}
    </ScreenWithDrawerMenu>
  );
}

type OpeningFormProps = { data: ShiftData | null; opening: ShiftOpeningForm; review: ReactNode };

function OpeningForm({ data, opening, review }: OpeningFormProps) {
  const { t } = useLang();
  const hasSideColumn = useHasSideColumn();
  const float = (
    <OpeningFloatForm
      opening={opening}
      isRequired={data?.gates.requireCashRegisterForPos === true}
    />
  );
  const note = (
    <>
      <InfoHint text={t("shf_offline_recon")} />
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

  return hasSideColumn ? (
    <View style={styles.columns}>
      <ScrollColumn>
        {float}
        {note}
      </ScrollColumn>
      <SideColumn
        foot={
          <>
            {attendanceLink ? <View style={styles.above}>{attendanceLink}</View> : null}
            {foot}
          </>
        }
      >
        {last}
        {review}
      </SideColumn>
    </View>
  ) : (
    <>
      <ScrollColumn>
        {review}
        {float}
        {last ? <Panel>{last}</Panel> : null}
        {note}
        {attendanceLink}
      </ScrollColumn>
      {foot}
    </>
  );
}

const styles = StyleSheet.create({
  columns: { flex: 1, flexDirection: "row" },
  above: { paddingHorizontal: 20, borderTopWidth: 1, borderColor: colors.line },
  link: { alignItems: "flex-start" },
});
