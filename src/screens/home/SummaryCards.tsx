/*
 * Draws the two cards that sum up the day: the state of the shift and today's sales. Both get the
 * same nullable `data` and a failure flag, and choose from these between placeholders, a dash for
 * missing figures and the figures themselves. Loaded sales go on to `SalesLine`, which compares
 * today with yesterday. The cards load nothing themselves, so their parent has to pass new props
 * when the data change.
 */
import { StyleSheet, View } from "react-native";
import { isToday } from "../../base/time/days";
import { fmtShift, fmtStoredTimeInTz } from "../../base/time/format";
import type { Dashboard } from "../../shop/dashboard/loadDashboard";
import { averageSale, salesGrowthPercent } from "../../shop/dashboard/salesFigures";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { LoadingPlaceholder } from "../../ui/LoadingPlaceholder";
import { Money, MoneyText } from "../../ui/Money";
import { Panel } from "../../ui/Panel";
import { colors, rp, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

type CardProps = {
  /** null until the data have been read. */
  data: Dashboard | null;
  /**
   * Matters only while `data` is null: it ends the placeholders. Data that are present are shown
   * even if this is true.
   */
  hasFailed: boolean;
};

export function ShiftCard({ data, hasFailed, onOpen }: CardProps & { onOpen: () => void }) {
  const { t, lang } = useLang();
  const wide = useIsWide();
  const isOpen = data?.shift?.open ?? false;
  const openedAt = data?.shift?.openedAt;
  // A shift opened today shows just its time. An older one goes through `fmtShift`, which also
  // needs the language.
  const openingText = !openedAt
    ? "--:--"
    : isToday(openedAt)
      ? fmtStoredTimeInTz(openedAt)
      : fmtShift(openedAt, lang);
  // The dash stands for data that weren't read. Once they are, a missing cash amount counts as 0.
  const cash = data ? rp(data.shift?.cash ?? 0) : "—";
  const isWaiting = !data && !hasFailed;
  // Built once and placed by width: inside the text column on a wide screen, otherwise below the
  // whole row, where the button takes no space from it. Without any shift, the text for an empty
  // history replaces the time and the cash.
  const detail = isWaiting ? (
    <LoadingPlaceholder width="80%" height={16} />
  ) : (
    <MoneyText
      text={
        data && !data.shift
          ? t("shf_no_history")
          : `${t("dash_clock_in")} ${openingText} · ${t("dash_opening")} ${cash}`
      }
      size={wide ? 16 : 15}
      color={colors.muted}
    />
  );
  return (
    <Panel style={styles.half}>
      <View style={styles.shift}>
        <View style={styles.words}>
          {isWaiting ? (
            <LoadingPlaceholder width={130} height={20} />
          ) : (
            <View style={styles.state}>
              <View style={[styles.dot, { backgroundColor: isOpen ? colors.green : colors.red }]} />
              <AppText weight="bold" size={17}>
                {isOpen ? `${t("dash_shift_open")} ✓` : t("dash_shift_closed")}
              </AppText>
            </View>
          )}
          {wide ? detail : null}
        </View>
        <AppButton
          variant="secondary"
          size="md"
          fullWidth={false}
          title={`${t("nav_shift")} ›`}
          onPress={onOpen}
          style={styles.button}
        />
      </View>
      {wide ? null : detail}
    </Panel>
  );
}

export function SalesCard({ data, hasFailed }: CardProps) {
  const { t } = useLang();
  return (
    <Panel style={[styles.half, styles.sales]}>
      <AppText weight="medium" size={15} color={colors.muted}>
        {t("dash_today")}
      </AppText>
      {data ? (
        <>
          <Money amount={data.today.total} weight="bold" size={36} color={colors.navy} />
          <SalesLine data={data} />
        </>
      ) : hasFailed ? (
        <AppText size={36} color={colors.muted}>
          —
        </AppText>
      ) : (
        <>
          <View style={[styles.place, styles.sumPlace]}>
            <LoadingPlaceholder width={220} height={30} />
          </View>
          <View style={[styles.place, styles.linePlace]}>
            <LoadingPlaceholder width="80%" height={16} />
          </View>
        </>
      )}
    </Panel>
  );
}

function SalesLine({ data: { today, yesterday } }: { data: Dashboard }) {
  const { t } = useLang();
  // null means that there is no percentage to show, which differs from 0. The line then ends with
  // a fixed text.
  const change = salesGrowthPercent(yesterday, today);
  const salesText = `${today.trx} ${t("unit_trx")} · ${t("dash_avg")} ${rp(averageSale(today))} · `;
  // The arrow carries the sign, so the number is shown without it: -12 becomes a red "▼ 12%". A
  // change of 0 counts as not fallen and becomes a green "▲ 0%".
  const hasFallen = change !== null && change < 0;
  return (
    <AppText color={colors.muted} size={15}>
      <MoneyText text={salesText} size={15} color={colors.muted} />
      {change === null ? (
        t("dash_vs_empty")
      ) : (
        <AppText weight="bold" size={15} color={hasFallen ? colors.red : colors.greenDark}>
          {`${hasFallen ? "▼" : "▲"} ${Math.abs(change)}% ${t("dash_vs")}`}
        </AppText>
      )}
    </AppText>
  );
}

const styles = StyleSheet.create({
  half: { flexGrow: 1, justifyContent: "center", minHeight: 90, paddingVertical: 12 },
  sales: { gap: 2 },
  // As high as the figures, so that nothing moves when they appear.
  place: { justifyContent: "center" },
  sumPlace: { height: 47 },
  linePlace: { height: 20 },
  shift: { flexDirection: "row", alignItems: "center", gap: 12 },
  words: { flex: 1, gap: 6 },
  state: { flexDirection: "row", alignItems: "center", gap: 8 },
  dot: { width: 10, height: 10, borderRadius: 5 },
  button: { minWidth: 92, borderWidth: 1 },
});
