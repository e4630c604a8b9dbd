import { StyleSheet, View } from "react-native";
import { fmtClockHM } from "../../base/time/format";
import { getSession } from "../../session/session";
import type { ShiftStatus } from "../../shop/drawer/shiftGuard";
import { AppText } from "../../ui/AppText";
import { joinTexts } from "../../ui/joinTexts";
import { LinkRow } from "../../ui/LinkRow";
import { MoneyText } from "../../ui/Money";
import { Panel } from "../../ui/Panel";
import { SideBySide } from "../../ui/SideBySide";
import { TotalRow } from "../../ui/TotalRow";
import { colors, rp, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { getUserName } from "../home/headerNames";
import { openRoute } from "../navigation";
import { InfoHint } from "./InfoHint";

type AttendanceCardsProps = {
  outlet: string;
  clockIn: string | null;
  clockOut: string | null;
  shift: ShiftStatus | null;
  onChangePin: () => void;
};

export function AttendanceCards(props: AttendanceCardsProps) {
  const { outlet, clockIn, clockOut, shift, onChangePin } = props;
  const { t, lang } = useLang();
  const wide = useIsWide();
  const session = getSession();
  const formatClock = (at: string | null) => (at ? fmtClockHM(new Date(at), lang) : "-- : --");
  const times = (
    <Panel isSmall title={t("att_list")} style={styles.card}>
      <TotalRow label={t("att_in")} amount={formatClock(clockIn)} strong={clockIn !== null} />
      <TotalRow label={t("att_break")} amount={formatClock(null)} />
      <TotalRow label={t("att_out")} amount={formatClock(clockOut)} strong={clockOut !== null} />
      {clockIn ? null : (
        <AppText size={13} color={colors.muted}>
          {t("att_empty_in")}
        </AppText>
      )}
    </Panel>
  );
  const outletCard = (
    <Panel isSmall title={`${t("att_outlet")} ${outlet}`} style={styles.card}>
      <AppText size={15}>{`${getUserName()} (${session?.username || "-"})`}</AppText>
      <MoneyText
        size={15}
        color={colors.muted}
        text={joinTexts([
          session?.shift || t("fallback_shift"),
          `${t("att_cash")} ${rp(shift?.cashInDrawer ?? 0)}`,
          t(shift?.open ? "dash_shift_open" : "dash_shift_closed"),
        ])}
      />
    </Panel>
  );
  return (
    <>
      <SideBySide>
        {wide ? outletCard : times}
        {wide ? times : outletCard}
      </SideBySide>
      <InfoHint text={t("att_offline_only")} />
      <SideBySide>
        {clockIn ? null : (
          <LinkCard title={t("att_after_shift")} onPress={() => openRoute("Shift")} />
        )}
        <LinkCard title={t("att_skip_dash")} onPress={() => openRoute("Dashboard")} />
        <LinkCard title={t("att_change_pin")} onPress={onChangePin} />
      </SideBySide>
    </>
  );
}

/**
 * A card with one link. An arrow at the end of `title` isn't shown, because `LinkRow` draws its
 * own.
 */
function LinkCard({ title, onPress }: { title: string; onPress: () => void }) {
  return (
    <View style={styles.link}>
      <LinkRow title={title} onPress={onPress} />
    </View>
  );
}

const styles = StyleSheet.create({
  card: { flexGrow: 1 },
  link: {
    paddingHorizontal: 16,
    borderRadius: 16,
    borderWidth: 1,
    borderColor: colors.line,
    backgroundColor: colors.card,
  },
});
