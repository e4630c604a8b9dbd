import { StyleSheet, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import type { SplitBillParams } from "../../shop/orders/params";
import { PART_COUNTS, SPLIT_MODES, startSplit } from "../../shop/payment/splitBill";
import { AppText } from "../../ui/AppText";
import { SegmentedControl } from "../../ui/ChoiceChips";
import { EmptyState } from "../../ui/EmptyState";
import { ReceiptText } from "../../ui/icons";
import { joinTexts } from "../../ui/joinTexts";
import { Screen } from "../../ui/Screen";
import { SideColumn } from "../../ui/SideColumn";
import { ScrollView } from "../../ui/scrolling";
import { colors, radius, useHasSideColumn, useIsLowWindow, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { goBack, useRouteParams } from "../navigation";
import { SplitBillCard } from "./SplitBillCard";
import { SplitChoices } from "./SplitChoices";
import { SplitFoot } from "./SplitFoot";
import { SplitOrderTotals } from "./SplitOrderTotals";
import { useSplitBill } from "./useSplitBill";

const NO_PARAMS: SplitBillParams = { items: [] };

/**
 * Splits one order into several bills. The guests pay these one after the other, each with its own
 * payment method.
 */
export function SplitBillScreen() {
  const { t } = useLang();
  const wide = useIsWide();
  const hasSideColumn = useHasSideColumn();
  const isLow = useIsLowWindow();
  const params = useRouteParams<"SplitBill">() ?? NO_PARAMS;
  const bills = useSplitBill(params);
  const { order, split, splitAnew, isPaid } = bills;
  const { count, mode } = split;
  const foot = <SplitFoot {...bills} />;
  const paidCount = isPaid.filter(Boolean).length;
  const header = {
    title: t("sp_title"),
    sub: fillPlaceholders(t("sp_lunas_of"), { p: paidCount, s: count }),
    onBack: goBack,
  };
  if (order.lines.length === 0) {
    return (
      <Screen {...header}>
        <EmptyState icon={ReceiptText} title={t("sp_empty")} />
        {foot}
      </Screen>
    );
  }

  const context = (
    <View style={styles.context}>
      {params.mode || params.table ? (
        <AppText weight="bold" size={15}>
          {joinTexts([params.mode, params.table && `${t("table")} ${params.table}`])}
        </AppText>
      ) : null}
      <AppText color={colors.muted} style={styles.hint}>
        {t("sp_hint")}
      </AppText>
    </View>
  );
  const countPicker = (
    <View style={styles.counts}>
      <AppText weight="semibold" size={13}>
        {t("sp_count")}
      </AppText>
      <View style={styles.countChoices}>
        <SegmentedControl
          isOnGround
          choices={PART_COUNTS.map(String)}
          labelOf={(each) => `÷${each}`}
          chosen={String(count)}
          onChoose={(each) => splitAnew(startSplit(Number(each), order.lines, mode))}
        />
      </View>
    </View>
  );
  const modeNames = {
    rata: fillPlaceholders(t("bill_mode_even"), { n: count }),
    perItem: t("bill_mode_item"),
    nominal: t("bill_mode_nominal"),
  };
  const modePicker = (
    <View style={styles.modes}>
      <AppText weight="semibold" size={13}>
        {t("bill_mode")}
      </AppText>
      <SegmentedControl
        isOnGround={!hasSideColumn}
        choices={SPLIT_MODES}
        labelOf={(each) => modeNames[each]}
        chosen={mode}
        onChoose={(each) => each !== mode && splitAnew({ ...split, mode: each })}
      />
    </View>
  );
  const title = (
    <AppText accessibilityRole="header" weight="bold" size={17} style={styles.title}>
      {t("sp_perbill")}
    </AppText>
  );
  // Shown once the payments are loaded, or if that fails. Otherwise a paid bill would look unpaid
  // at first.
  const cards =
    bills.group || bills.block ? (
      <View style={wide ? styles.grid : styles.list}>
        {isPaid.map((_, partIndex) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a bill has no other name
          <View key={partIndex} style={wide && styles.half}>
            <SplitBillCard partIndex={partIndex} bills={bills} voucher={params.voucher} />
          </View>
        ))}
      </View>
    ) : null;
  const items = <SplitChoices {...bills} />;
  const orderTotals = <SplitOrderTotals {...bills} voucher={params.voucher} />;

  if (!hasSideColumn) {
    return (
      <Screen {...header}>
        <ScrollView contentContainerStyle={styles.column}>
          {context}
          {countPicker}
          {modePicker}
          <View style={styles.card}>{items}</View>
          {title}
          {cards}
          <View style={[styles.card, styles.sums]}>{orderTotals}</View>
        </ScrollView>
        {foot}
      </Screen>
    );
  }
  const columnTotals = <View style={styles.paperSums}>{orderTotals}</View>;
  return (
    <Screen {...header}>
      <View style={styles.columns}>
        <ScrollView contentContainerStyle={styles.wide}>
          <View style={styles.head}>
            {title}
            {countPicker}
          </View>
          {cards}
        </ScrollView>
        <SideColumn
          foot={
            <>
              {isLow ? null : columnTotals}
              {foot}
            </>
          }
        >
          <View style={styles.paper}>
            <View style={styles.paperHead}>
              {context}
              {modePicker}
            </View>
            {items}
            {isLow ? columnTotals : null}
          </View>
        </SideColumn>
      </View>
    </Screen>
  );
}

const styles = StyleSheet.create({
  columns: { flex: 1, flexDirection: "row" },
  context: { gap: 2 },
  hint: { lineHeight: 18 },
  counts: { flexDirection: "row", alignItems: "center", justifyContent: "space-between", gap: 12 },
  countChoices: { width: 216 },
  modes: { gap: 4 },
  title: { flex: 1 },
  column: { gap: 8, padding: 12 },
  card: {
    borderRadius: radius.xl,
    borderWidth: 1,
    borderColor: colors.line,
    backgroundColor: colors.card,
  },
  sums: { padding: 16 },
  wide: { gap: 10, padding: 16, paddingTop: 10 },
  head: { flexDirection: "row", alignItems: "center" },
  grid: { flexDirection: "row", flexWrap: "wrap", margin: -6 },
  list: { gap: 8 },
  half: { width: "50%", padding: 6 },
  // The lines of the list reach from edge to edge.
  paper: { marginHorizontal: -20, marginTop: -6 },
  paperHead: { gap: 8, paddingHorizontal: 16 },
  paperSums: {
    paddingVertical: 6,
    paddingHorizontal: 16,
    paddingRight: 20,
    borderTopWidth: 1,
    borderColor: colors.line,
  },
});
