import { useEffect, useState, useSyncExternalStore } from "react";
import { StyleSheet, View } from "react-native";
import { getLastSyncMs } from "../../backend/outbox/syncState";
import { countUnsentAsShown } from "../../backend/outbox/unsentItems";
import { fmtMomentInTz } from "../../base/time/format";
import { getSession } from "../../session/session";
import { compact } from "../../shop/dashboard/compact";
import { loadDashboard } from "../../shop/dashboard/loadDashboard";
import { getShiftBlockKind } from "../../shop/drawer/shiftGuard";
import { shiftClosedText } from "../../shop/drawer/tillBlock";
import { loadOrAwaitFirstSales, onPulled } from "../../sync/pull/pullMaster";
import { onEntryTried } from "../../sync/push/pushOutcome";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { ConnectionBadge, isFullyOnline } from "../../ui/ConnectionBadge";
import { FullWidthFoot } from "../../ui/Foot";
import { LogOut, UserRoundCheck } from "../../ui/icons";
import { joinTexts } from "../../ui/joinTexts";
import { NoticeBand } from "../../ui/NoticeBand";
import { Panel } from "../../ui/Panel";
import { SideBySide } from "../../ui/SideBySide";
import { ScrollView } from "../../ui/scrolling";
import { colors, rp, useIsWide, wideCenterLg } from "../../ui/theme";
import { useBusy } from "../../ui/useBusy";
import { useConnectivity } from "../../ui/useConnectivity";
import { useFreshData } from "../../ui/useFreshData";
import { useLang } from "../../ui/useLang";
import { usePullOfAllSales } from "../history/usePullOfAllSales";
import { openCashierScreen, openRoute } from "../navigation";
import { RefusedPaymentsNotice } from "../sync/RefusedPaymentsNotice";
import { CardLink } from "./CardLink";
import { ChartPlaceholder } from "./ChartPlaceholder";
import { EmptyChart } from "./EmptyChart";
import { getOutletName, getUserName } from "./headerNames";
import { MenuGrid, type MenuRoute } from "./MenuGrid";
import { PayDonut } from "./PayDonut";
import { ScreenWithDrawerMenu } from "./ScreenWithDrawerMenu";
import { SalesCard, ShiftCard } from "./SummaryCards";
import { signOutUser } from "./signOutUser";
import { LowStockCard, TableMapCard } from "./TableAndStockCards";
import { WeekBars } from "./WeekBars";

const load = () =>
  loadOrAwaitFirstSales(loadDashboard, ({ week }) => week.every(({ c }) => c === 0));

/** The home screen: today's figures, the menu, and the state of tables and stock. */
export function DashboardScreen() {
  const { t, lang } = useLang();
  const wide = useIsWide();
  const connectivity = useConnectivity();
  const { data, hasFailed, readAgain } = useFreshData(load);
  const [notice, setNotice] = useState("");
  const [, run] = useBusy();
  const [isSigningOut, runSignOut] = useBusy();
  useEffect(() => onPulled(readAgain), [readAgain]);
  usePullOfAllSales(connectivity.online);

  const openCashierOrShift = () =>
    run(async () => {
      const block = await getShiftBlockKind();
      if (block === "db-error") return setNotice(t("shift_db_error"));
      setNotice(block ? shiftClosedText() : "");
      if (block) openRoute("Shift");
      else openCashierScreen();
    });
  const openTile = (route: MenuRoute) => {
    if (route === "Cashier") return openCashierOrShift();
    setNotice("");
    openRoute(route);
  };

  const message = hasFailed ? t("shift_db_error") : notice;
  const unsentCount = useSyncExternalStore(onEntryTried, countUnsentAsShown);
  // The time of the last contact with the backend, such as a push or a pull. The figures on this
  // screen come from pulls too.
  const lastSync = getLastSyncMs();
  const syncLine = joinTexts([
    `${t("dash_sync")} ${lastSync ? fmtMomentInTz(new Date(lastSync), lang) : t("dash_never")}`,
    unsentCount > 0 && `${unsentCount} ${t("sync_pending")}`,
    t(isFullyOnline(connectivity) ? "badge_online" : "badge_offline"),
  ]);
  const figures = { data, hasFailed };

  return (
    <ScreenWithDrawerMenu
      title={getOutletName()}
      sub={joinTexts([`${t("nav_cashier")} ${getUserName()}`, getSession()?.shift])}
      right={<ConnectionBadge connectivity={connectivity} />}
    >
      <ScrollView contentContainerStyle={styles.content}>
        <View style={[styles.column, wide && wideCenterLg]}>
          <SideBySide>
            <ShiftCard {...figures} onOpen={() => openRoute("Shift")} />
            <SalesCard {...figures} />
          </SideBySide>
          <SectionTitle text={t("dash_recap_snap")} />
          <SideBySide>
            <Panel title={t("dash_chart_week")} isSmall style={styles.chart}>
              {data ? (
                <WeekBars data={data.week} emptyText={t("dash_chart_empty")} fmtCompact={compact} />
              ) : hasFailed ? (
                <EmptyChart text="—" />
              ) : (
                <ChartPlaceholder kind="bars" />
              )}
            </Panel>
            <Panel title={t("dash_chart_pay")} isSmall style={styles.chart}>
              {data ? (
                <PayDonut
                  data={data.payMix}
                  surface={colors.card}
                  emptyText={t("dash_chart_empty")}
                  centerValue={compact(data.today.total)}
                  centerSub={`${data.today.trx} ${t("unit_trx")}`}
                  fmtAmt={rp}
                />
              ) : hasFailed ? (
                <EmptyChart text="—" />
              ) : (
                <ChartPlaceholder kind="ring" />
              )}
            </Panel>
          </SideBySide>
          <SectionTitle text={t("dash_main_menu")} />
          <MenuGrid data={data} onOpen={openTile} />
          <SideBySide>
            <TableMapCard data={data} onOpen={() => openRoute("Tables")} />
            <LowStockCard items={data?.lowStock} onOpen={() => openRoute("Stock")} />
          </SideBySide>
          <SideBySide>
            <CardLink
              icon={UserRoundCheck}
              title={t("dash_attendance_title")}
              detail={t("dash_attendance_sub")}
              onPress={() => openRoute("Attendance")}
            />
            <CardLink
              icon={LogOut}
              isDanger
              title={isSigningOut ? "…" : t("action_logout")}
              detail={t("dash_logout_sub")}
              onPress={() => runSignOut(signOutUser)}
            />
          </SideBySide>
          {wide ? null : (
            <AppText size={13} color={colors.muted} style={styles.sync}>
              {syncLine}
            </AppText>
          )}
        </View>
      </ScrollView>
      <RefusedPaymentsNotice />
      {message ? <NoticeBand isFlat tone={hasFailed ? "red" : "amber"} text={message} /> : null}
      <FullWidthFoot
        action={<AppButton size="xl" title={t("dash_new_trx")} onPress={openCashierOrShift} />}
      >
        <AppText color={colors.navyTint}>{syncLine}</AppText>
      </FullWidthFoot>
    </ScreenWithDrawerMenu>
  );
}

function SectionTitle({ text }: { text: string }) {
  return (
    <AppText accessibilityRole="header" weight="bold" size={18}>
      {text}
    </AppText>
  );
}

const styles = StyleSheet.create({
  content: { padding: 12 },
  column: { gap: 12 },
  // Keeps the charts low, so that a tablet shows the whole menu without scrolling.
  chart: { flexGrow: 1, gap: 8, padding: 12 },
  sync: { textAlign: "center", lineHeight: 19 },
});
