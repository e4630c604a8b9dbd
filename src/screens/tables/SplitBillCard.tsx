import { StyleSheet, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import type { SplitBillParams } from "../../shop/orders/params";
import { linesOfPart, type SplitMethod } from "../../shop/payment/splitBill";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { SegmentedControl } from "../../ui/ChoiceChips";
import { CircleCheck } from "../../ui/icons";
import { joinTexts } from "../../ui/joinTexts";
import { Money } from "../../ui/Money";
import { colors, radius, rp, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { replaceAt } from "../order/ShareAmountFields";
import { SplitChargeRows } from "./SplitOrderTotals";
import type { SplitBill } from "./useSplitBill";

export const SPLIT_METHOD_TEXTS = {
  Tunai: "pay_method_cash",
  QRIS: "pay_method_qris",
  EDC: "pay_method_edc",
  Transfer: "pay_method_transfer",
} as const satisfies Record<SplitMethod, string>;

type SplitBillCardProps = {
  partIndex: number;
  bills: SplitBill;
  voucher: SplitBillParams["voucher"];
};

/**
 * One part of a split bill. Until it is paid, it has a choice of payment methods and a button that
 * opens the payment. The part that is paid next has this button in the screen's foot instead.
 */
export function SplitBillCard({ partIndex, bills, voucher }: SplitBillCardProps) {
  const { t } = useLang();
  const wide = useIsWide();
  const { order, split, offered, setSplit, shares, next, dueOf, pay } = bills;
  const isPaid = bills.isPaid[partIndex] ?? false;
  const isNext = partIndex === next;
  const isSplitByItem = split.mode === "perItem";
  const amount = bills.amounts[partIndex] ?? 0;
  const lines = isSplitByItem ? linesOfPart(order, split, partIndex) : order.lines;
  const dishes = joinTexts(lines.map((line) => `${line.qty}× ${line.name}`)) || t("sp_noitems");
  // If guests had paid before the bill was split, the first part stands for these payments. Nobody
  // knows which dishes they were for, so only the amount is shown.
  const isEarlier = partIndex === 0 && split.earlier > 0;
  const share = shares[partIndex];
  const method = split.methods[partIndex] ?? "Tunai";
  const name = fillPlaceholders(t("sp_name"), { n: partIndex + 1 });
  const payTitle = fillPlaceholders(t("sp_pay"), { m: t(SPLIT_METHOD_TEXTS[method]) });
  return (
    <View style={[styles.card, wide && styles.wide, isNext && styles.next, isPaid && styles.paid]}>
      <View style={styles.head}>
        <AppText accessibilityRole="header" weight="bold" size={17}>
          {name}
        </AppText>
        {isPaid ? (
          <View style={styles.done}>
            <CircleCheck size={22} color={colors.greenDark} />
            <AppText weight="bold" size={20} color={colors.greenDark}>
              {t("bill_lunas")}
            </AppText>
          </View>
        ) : (
          <Money amount={amount} weight="bold" size={26} color={colors.navy} />
        )}
      </View>
      <AppText
        size={16}
        color={lines.length > 0 || isEarlier ? colors.text : colors.muted}
        style={styles.dishes}
      >
        {isEarlier ? rp(amount) : dishes}
      </AppText>
      {isSplitByItem && share?.amount === amount ? (
        <View>
          <SplitChargeRows of={share} order={order} voucher={voucher} isOnColour={isPaid} />
        </View>
      ) : null}
      {isPaid ? null : (
        <View style={styles.end}>
          <AppText weight="semibold" size={13}>
            {t("sp_method")}
          </AppText>
          <SegmentedControl
            choices={offered}
            labelOf={(each) => t(SPLIT_METHOD_TEXTS[each])}
            chosen={method}
            onChoose={(each) =>
              setSplit({ ...split, methods: replaceAt(split.methods, partIndex, each) })
            }
          />
          {isNext ? null : (
            <AppButton
              variant="navy"
              disabled={dueOf(partIndex) === 0}
              title={`${payTitle} ›`}
              accessibilityLabel={`${name}: ${payTitle}`}
              onPress={() => pay(partIndex)}
              style={styles.pay}
            />
          )}
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  card: {
    gap: 10,
    padding: 16,
    borderRadius: radius.xl,
    borderWidth: 1,
    borderColor: colors.line,
    backgroundColor: colors.card,
  },
  wide: { flex: 1, minHeight: 328 },
  // The thicker border needs less padding, so that the card keeps its size.
  next: { padding: 14, borderWidth: 3, borderColor: colors.navy },
  paid: { borderColor: colors.paleGreen, backgroundColor: colors.paleGreen },
  head: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-between",
    gap: 12,
    minHeight: 32,
  },
  done: { flexDirection: "row", alignItems: "center", gap: 6 },
  dishes: { lineHeight: 22 },
  end: { flexGrow: 1, justifyContent: "flex-end", gap: 6 },
  pay: { height: 48, marginTop: 2 },
});
