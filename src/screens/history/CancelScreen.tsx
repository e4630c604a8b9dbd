import type { ReactNode } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { fill } from "../../base/i18n/fill";
import { readText } from "../../base/reading";
import { SUPERVISOR_V1_LIMITS } from "../../staff/access/terminalApproval";
import { AppText } from "../../ui/AppText";
import { EmptyState } from "../../ui/EmptyState";
import { Ban, CircleCheck, FileX } from "../../ui/icons";
import { joinTexts } from "../../ui/joinTexts";
import { MoneyText } from "../../ui/Money";
import { NoticeBand } from "../../ui/NoticeBand";
import { Panel } from "../../ui/Panel";
import { Paper } from "../../ui/Paper";
import { ScreenHeader } from "../../ui/ScreenHeader";
import { TextLink } from "../../ui/TextLink";
import { colors, rp, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { SupervisorApprovalDialog } from "../approval/SupervisorApprovalDialog";
import { goBack, openRoute, useRouteParams } from "../navigation";
import { CancelDishes } from "./CancelDishes";
import { CancelFoot } from "./CancelFoot";
import { CancelReasons } from "./CancelReasons";
import { CancelSummary } from "./CancelSummary";
import { CANCEL_ACCESS_KEY, useCancelOrder } from "./useCancelOrder";
import { useCancelReason } from "./useCancelReason";

/** Some pieces of a stored sale are taken back. */
export function CancelScreen() {
  const { orderId, table, cashier } = useRouteParams<"Cancel">() ?? {};
  const salesNum = readText(orderId).trim();
  // Nothing that was chosen for one sale holds for another.
  return (
    <CancelSale
      key={salesNum}
      salesNum={salesNum}
      table={nameOf(table)}
      cashier={nameOf(cashier)}
    />
  );
}

/** The history writes a dash where there is none. */
const nameOf = (value: unknown) => readText(value).replace(/^-$/, "");

/** On phones it stands above the foot, where it is seen at once. */
function VoidDone({ isFlat }: { isFlat?: boolean }) {
  const { t } = useLang();
  return <NoticeBand isFlat={isFlat} tone="green" icon={CircleCheck} text={t("cx_done")} />;
}

type CancelSaleProps = { salesNum: string; table: string; cashier: string };

function CancelSale({ salesNum, table, cashier }: CancelSaleProps) {
  const { t } = useLang();
  const wide = useIsWide();
  const why = useCancelReason();
  const order = useCancelOrder(salesNum, why.reason);
  const { sale, last, dishes } = order;

  const title = fill(t("cx_order_of"), { o: salesNum });
  const place = joinTexts([table, cashier], " - ");
  const whole = joinTexts([title, place], " - ");
  const page = (sub: string, content: ReactNode) => (
    <View style={styles.screen}>
      <ScreenHeader title={t("cx_title")} sub={sub} onBack={goBack} />
      {content}
    </View>
  );
  const number = salesNum && title;
  if (!order.isLoaded) {
    const text = t(order.isUnreadable ? "shift_db_error" : "cx_loading");
    return page(
      number,
      <AppText size={15} color={colors.muted} style={styles.loading}>
        {text}
      </AppText>,
    );
  }
  // After the last dish was voided, there is still something to hand out.
  if (!sale || (dishes.length === 0 && !last)) {
    const missing = salesNum && fill(t("cx_order_missing"), { o: salesNum });
    return page(number, <EmptyState icon={FileX} title={t("cx_not_found")} text={missing} />);
  }

  const printVoid = () => {
    if (!last) return;
    const { lines: voidLines, voided: total, reason } = last;
    const places = { ...(table && { table }), ...(cashier && { cashier }) };
    openRoute("Receipt", { no: salesNum, ...places, total, voidLines, reason });
  };
  const choices = (
    <>
      <View style={styles.head}>
        {wide ? (
          <AppText accessibilityRole="header" weight="bold" size={18} style={styles.title}>
            {t("cx_title")}
          </AppText>
        ) : null}
        {dishes.length > 0 ? <AppText size={15}>{t("cx_pick_hint")}</AppText> : null}
        <MoneyText size={13} color={colors.muted} text={`${whole} - ${rp(order.total)}`} />
      </View>
      {dishes.length > 0 ? (
        <>
          <CancelDishes dishes={dishes} choose={order.choose} />
          <CancelReasons why={why} />
        </>
      ) : wide ? (
        <EmptyState icon={Ban} title={t("hist_st_void")} text={title} />
      ) : null}
    </>
  );
  const summary = (
    <>
      {last && wide ? <VoidDone /> : null}
      <CancelSummary order={order} title={title} place={place} />
    </>
  );
  const history = (
    <TextLink
      title={`${t("cx_history")} ›`}
      color={colors.blueDark}
      onPress={() => openRoute("History")}
      style={styles.history}
    />
  );
  const foot = (
    <>
      {order.warning ? <NoticeBand isFlat text={order.warning} /> : null}
      {order.hasFailed ? <NoticeBand isFlat tone="red" text={t("shift_db_error")} /> : null}
      {last && !wide ? <VoidDone isFlat /> : null}
      <CancelFoot
        order={order}
        canVoid={order.pickedCount > 0 && why.reason !== ""}
        onPrint={printVoid}
      />
    </>
  );
  return page(
    wide ? whole : place || title,
    <>
      {wide ? (
        <View style={styles.columns}>
          <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.wide}>
            {choices}
          </ScrollView>
          <Paper
            foot={
              <>
                {history}
                {foot}
              </>
            }
          >
            {summary}
          </Paper>
        </View>
      ) : (
        <>
          <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.phone}>
            {choices}
            <Panel>{summary}</Panel>
            {history}
          </ScrollView>
          {foot}
        </>
      )}
      <SupervisorApprovalDialog
        visible={order.isApproving}
        action="cancel"
        refId={salesNum}
        lockRefId
        sub={`${t("cx_voided")}: ${rp(order.figures.voided)}\n${t("xp_auth_sub")}`}
        reasonPreset={why.explained.slice(0, SUPERVISOR_V1_LIMITS.reasonMax)}
        fallbackAccessKey={CANCEL_ACCESS_KEY}
        onApproved={({ supervisorUserId }) => order.voidNow(supervisorUserId)}
        onCancel={order.stopAsking}
      />
    </>,
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: colors.bg },
  loading: { padding: 24, textAlign: "center" },
  columns: { flex: 1, flexDirection: "row" },
  wide: { flexGrow: 1, gap: 20, padding: 16 },
  phone: { gap: 12, padding: 12 },
  head: { gap: 2 },
  title: { lineHeight: 24 },
  history: { alignItems: "flex-start", paddingHorizontal: 16 },
});
