import { StyleSheet, View } from "react-native";
import { toRefundPayments } from "../../shop/history/voidReceipt";
import { SUPERVISOR_V1_LIMITS } from "../../staff/access/terminalApproval";
import { AppText } from "../../ui/AppText";
import { EmptyState } from "../../ui/EmptyState";
import { Ban, CircleCheck } from "../../ui/icons";
import { joinTexts } from "../../ui/joinTexts";
import { MoneyText } from "../../ui/Money";
import { NoticeBand } from "../../ui/NoticeBand";
import { Panel } from "../../ui/Panel";
import { ScreenWithSideColumn, ScrollColumn } from "../../ui/ScreenWithSideColumn";
import { TextLink } from "../../ui/TextLink";
import { colors, rp, useHasSideColumn } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { SupervisorApprovalDialog } from "../approval/SupervisorApprovalDialog";
import { openRoute } from "../navigation";
import { refundText } from "./RefundRows";
import { CANCEL_ACCESS_KEY, type DishVoidState } from "./useDishVoid";
import type { VoidReasonState } from "./useVoidReason";
import { VoidDishesFoot } from "./VoidDishesFoot";
import { VoidDishesPicker } from "./VoidDishesPicker";
import { VoidDishesSummary } from "./VoidDishesSummary";
import { VoidReasonPicker } from "./VoidReasonPicker";

type VoidDishesFormProps = {
  salesNum: string;
  table: string;
  cashier: string;
  /** The sale's number as a text. `place`: the table and the cashier. */
  title: string;
  place: string;
  order: DishVoidState;
  why: VoidReasonState;
};

/**
 * Lets the cashier choose which dishes of a sale are voided, and why. Also shows the totals and the
 * refund.
 */
export function VoidDishesForm(props: VoidDishesFormProps) {
  const { salesNum, table, cashier, title, place, order, why } = props;
  const { t } = useLang();
  const hasSideColumn = useHasSideColumn();
  const { last, dishes } = order;
  const refundSummary = refundText(order.figures.back, t);

  const printVoid = () => {
    if (!last) return;
    const { lines: voidLines, voided: total, reason, back } = last;
    const tableAndCashier = { ...(table && { table }), ...(cashier && { cashier }) };
    openRoute("Receipt", {
      no: salesNum,
      ...tableAndCashier,
      ...toRefundPayments(back),
      total,
      voidLines,
      reason,
    });
  };
  const choices = (
    <>
      <View style={styles.head}>
        {hasSideColumn ? (
          <AppText accessibilityRole="header" weight="bold" size={18} style={styles.title}>
            {t("cx_title")}
          </AppText>
        ) : null}
        {dishes.length > 0 ? <AppText size={15}>{t("cx_pick_hint")}</AppText> : null}
        <MoneyText
          size={13}
          color={colors.muted}
          text={`${joinTexts([title, place], " - ")} - ${rp(order.total)}`}
        />
      </View>
      {dishes.length > 0 ? (
        <>
          <VoidDishesPicker dishes={dishes} choose={order.choose} />
          <VoidReasonPicker why={why} />
        </>
      ) : hasSideColumn ? (
        <EmptyState icon={Ban} title={t("hist_st_void")} text={title} />
      ) : null}
    </>
  );
  const summary = (
    <>
      {last && hasSideColumn ? <VoidDone /> : null}
      <VoidDishesSummary order={order} title={title} place={place} />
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
      {hasSideColumn ? history : null}
      {order.warning ? <NoticeBand isFlat text={order.warning} /> : null}
      {order.hasFailed ? <NoticeBand isFlat tone="red" text={t("shift_db_error")} /> : null}
      {last && !hasSideColumn ? <VoidDone isFlat /> : null}
      <VoidDishesFoot
        order={order}
        canVoid={order.pickedCount > 0 && why.reason !== ""}
        onPrint={printVoid}
      />
    </>
  );
  return (
    <>
      <ScreenWithSideColumn paper={summary} foot={foot}>
        <ScrollColumn style={hasSideColumn && styles.wide}>
          {choices}
          {hasSideColumn ? null : (
            <>
              <Panel>{summary}</Panel>
              {history}
            </>
          )}
        </ScrollColumn>
      </ScreenWithSideColumn>
      <SupervisorApprovalDialog
        visible={order.isApproving}
        action="cancel"
        refId={salesNum}
        lockRefId
        sub={`${t("cx_voided")}: ${rp(order.figures.voided)}\n${refundSummary}\n${t("xp_auth_sub")}`}
        reasonPreset={why.explained.slice(0, SUPERVISOR_V1_LIMITS.reasonMax)}
        fallbackAccessKey={CANCEL_ACCESS_KEY}
        isUnchanged={order.isUnchanged}
        onApproved={({ supervisorUserId }) => order.voidNow(supervisorUserId)}
        onCancel={order.stopAsking}
      />
    </>
  );
}

/**
 * Says that the dishes were voided. On phones it is directly above the foot, so that it is visible
 * without scrolling.
 */
function VoidDone({ isFlat }: { isFlat?: boolean }) {
  const { t } = useLang();
  return <NoticeBand isFlat={isFlat} tone="green" icon={CircleCheck} text={t("cx_done")} />;
}

const styles = StyleSheet.create({
  wide: { gap: 20 },
  head: { gap: 2 },
  title: { lineHeight: 24 },
  history: { alignItems: "flex-start", paddingHorizontal: 16 },
});
