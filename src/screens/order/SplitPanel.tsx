/*
 * Controls how a bill is divided and lists the resulting shares. The parent holds the `Split`, and
 * each control hands it a changed copy through `onSplit`, from which the amounts are worked out
 * anew on the next render. The mode decides what is shown between the count and the shares: the
 * dishes, the amount fields, or nothing more. Payments run through `payment`, while the paid marks
 * are part of the split, so the two are counted and shown apart.
 */
import { StyleSheet, TouchableOpacity } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import type { PayBill } from "../../shop/payment/payBill";
import {
  moveLineToNextPart,
  PART_COUNTS,
  partAmounts,
  SPLIT_MODES,
  type Split,
  startSplit,
  toSplitOrder,
} from "../../shop/payment/splitBill";
import { AppText } from "../../ui/AppText";
import { ChoiceChips, SegmentedControl } from "../../ui/ChoiceChips";
import { ErrorRow } from "../../ui/ErrorRow";
import { NoticeBand } from "../../ui/NoticeBand";
import { Panel } from "../../ui/Panel";
import { TextLink } from "../../ui/TextLink";
import { colors, radius, rp } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { replaceAt, ShareAmountFields } from "./ShareAmountFields";
import { SplitShareRow } from "./SplitShareRow";
import type { BillPaymentState } from "./useBillPayment";
import { useTillSettings } from "./useOpenBillPart";

type SplitPanelProps = {
  bill: PayBill;
  /**
   * A null `mode` means that the bill isn't split, and then only the choice of modes and a short
   * text are shown. The other fields can still hold values at that time.
   */
  split: Split;
  /**
   * Replaces the whole split, so a caller must pass on the fields that it doesn't change.
   * Switching or cancelling the mode spreads the old split and thereby keeps the count, marks,
   * typed amounts and dish places. Choosing a count instead takes a new split from `startSplit`.
   */
  onSplit: (split: Split) => void;
  /**
   * Supplies the paid total, shown unless it is null, the error text shown above the shares, and
   * `payPart`, which is given the amount of the share and not its position.
   */
  payment: BillPaymentState;
};

/**
 * Splits the bill among the guests: evenly, by dish, or by typed amounts. Each share is paid from
 * here.
 */
export function SplitPanel({ bill, split, onSplit, payment }: SplitPanelProps) {
  const { t } = useLang();
  // The till's rounding step goes into the split order from which the shares are worked out.
  const { roundStep } = useTillSettings();
  const { items: lines, total } = bill;
  const { mode, count, paid, typed, partOf } = split;
  // One amount for each share, in the order of the rows below. The position in this list is also
  // the position in `paid` and the number given to `partName`, so the order must stay the same in
  // all three.
  const amounts = partAmounts(toSplitOrder(bill, roundStep), split, "first");
  // What the shares leave of the total. It matters only for typed amounts, as `isExact` ignores it
  // in the other modes.
  const remaining = total - amounts.reduce((sum, amount) => sum + amount, 0);
  // Counts the cashier's marks, not stored payments: marks of true, false, true give 2. The band
  // turns green from the first mark on.
  const paidCount = paid.filter(Boolean).length;
  // With typed amounts, no share can be paid until they match the total. For a total of 90000,
  // shares of 40000 and 40000 leave 10000 and disable every pay button. In the other modes only a
  // share of 0 or less is disabled.
  const isExact = mode !== "nominal" || remaining === 0;
  // Parts count from 0 in the data and from 1 on screen, so part 0 of 3 gets the numbers 1 and 3.
  // A dish without an entry in `partOf` is shown under the first part.
  const partName = (part: number) =>
    fillPlaceholders(t("bill_split_of"), { i: part + 1, n: count });
  // The keys must match the entries of `SPLIT_MODES`, which are used to look up the labels.
  const modeNames = {
    rata: fillPlaceholders(t("bill_mode_even"), { n: count }),
    perItem: t("bill_mode_item"),
    nominal: t("bill_mode_nominal"),
  };

  // Pressing the chosen mode again sets it to null, as the cancel link at the bottom does. The
  // counts are turned into strings for the chips and back into a number for `startSplit`.
  return (
    <Panel title={t("bill_split_sec")}>
      <AppText color={colors.muted}>{t("bill_split_hint")}</AppText>
      <AppText weight="medium" color={colors.muted}>
        {t("bill_mode")}
      </AppText>
      <SegmentedControl
        choices={SPLIT_MODES}
        labelOf={(each) => modeNames[each]}
        chosen={mode}
        onChoose={(each) => onSplit({ ...split, mode: each === mode ? null : each })}
      />
      {mode === null ? (
        <AppText color={colors.muted}>{t("bill_nosplit")}</AppText>
      ) : (
        <>
          <AppText weight="medium" color={colors.muted}>
            {t("bill_count")}
          </AppText>
          <ChoiceChips
            choices={PART_COUNTS.map(String)}
            labelOf={(each) => `÷${each}`}
            chosen={String(count)}
            onChoose={(each) => onSplit(startSplit(Number(each), lines, mode))}
          />
          <NoticeBand
            tone={paidCount > 0 ? "green" : "amber"}
            text={fillPlaceholders(t("bill_paid"), { p: paidCount, s: count })}
          />
          {payment.paidTotal === null ? null : (
            <NoticeBand
              text={fillPlaceholders(t("bill_dbpaid"), { p: rp(payment.paidTotal), t: rp(total) })}
            />
          )}
          {mode === "perItem" ? (
            <>
              <AppText color={colors.muted}>{t("bill_item_hint")}</AppText>
              {lines.map(({ id, name, qty }, index) => (
                <TouchableOpacity
                  // biome-ignore lint/suspicious/noArrayIndexKey: the lines keep their places
                  key={index}
                  accessibilityRole="button"
                  onPress={() => onSplit(moveLineToNextPart(split, id))}
                  style={styles.item}
                >
                  <AppText weight="medium" size={15} style={styles.grows}>
                    {`${qty}× ${name}`}
                  </AppText>
                  <AppText weight="semibold" color={colors.navy} style={styles.badge}>
                    {`${partName(partOf[id] ?? 0)} ›`}
                  </AppText>
                </TouchableOpacity>
              ))}
            </>
          ) : null}
          {mode === "nominal" ? (
            <ShareAmountFields
              typed={typed}
              total={total}
              nameOf={partName}
              onType={(next) => onSplit({ ...split, typed: next })}
            />
          ) : null}
          {payment.error ? <ErrorRow text={payment.error} /> : null}
          {amounts.map((amount, part) => (
            <SplitShareRow
              // biome-ignore lint/suspicious/noArrayIndexKey: a part has no other name
              key={part}
              name={partName(part)}
              amount={amount}
              isPaid={paid[part] ?? false}
              canPay={amount > 0 && isExact}
              onPay={() => payment.payPart(amount)}
              onMark={() => onSplit({ ...split, paid: replaceAt(paid, part, !paid[part]) })}
            />
          ))}
          <TextLink
            title={t("bill_cancel_split")}
            color={colors.red}
            onPress={() => onSplit({ ...split, mode: null })}
          />
        </>
      )}
    </Panel>
  );
}

/**
 * The badge clips its content so that the rounded corners also cut the text's background.
 */
const styles = StyleSheet.create({
  item: { flexDirection: "row", alignItems: "center", gap: 12, minHeight: 48 },
  grows: { flex: 1 },
  badge: {
    overflow: "hidden",
    paddingVertical: 8,
    paddingHorizontal: 12,
    borderRadius: radius.pill,
    backgroundColor: colors.paleBlue,
  },
});
