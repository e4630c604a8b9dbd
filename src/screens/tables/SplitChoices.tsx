import { StyleSheet, TouchableOpacity, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { readTypedAmount } from "../../base/money/typedAmount";
import { moveLineToNextPart } from "../../shop/payment/splitBill";
import { itemTotal } from "../../shop/sales/cartLine";
import { AppText } from "../../ui/AppText";
import { ChevronRight } from "../../ui/icons";
import { MoneyText } from "../../ui/Money";
import { colors, numGrouping, radius, rp } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { ShareAmountFields } from "../order/ShareAmountFields";
import type { SplitBill } from "./useSplitBill";

/** What the guests divide: the dishes, the total, or amounts that are typed. */
export function SplitChoices({ order, split, setSplit, amounts, isPaid, next }: SplitBill) {
  const { t } = useLang();
  const { mode, partOf, typed, earlier } = split;
  // No amounts can be typed for bills that are already paid.
  const unpaidBills = isPaid.flatMap((isDone, bill) => (isDone ? [] : [bill]));
  const paid = amounts.reduce((sum, amount, bill) => {
    if (!isPaid[bill]) return sum;
    return sum + (bill === 0 && earlier > 0 ? amount : readTypedAmount(typed[bill] ?? ""));
  }, 0);
  const nameOf = (bill: number) => fillPlaceholders(t("sp_name"), { n: bill + 1 });
  return (
    <View>
      <MoneyText
        accessibilityRole="header"
        text={`${t("sp_items_sec")} · ${rp(order.total)}`}
        weight="bold"
        size={15}
        style={styles.title}
      />
      {mode === "perItem" ? (
        order.lines.map((line, index) => {
          const bill = partOf[line.id] ?? 0;
          const isNext = bill === next;
          const canMove = !isPaid[bill] && unpaidBills.length > 1;
          const ink = isNext ? colors.white : colors.navy;
          return (
            <TouchableOpacity
              // biome-ignore lint/suspicious/noArrayIndexKey: the lines keep their places
              key={index}
              accessibilityRole="button"
              activeOpacity={0.7}
              aria-disabled={!canMove}
              disabled={!canMove}
              onPress={() => setSplit(moveLineToNextPart(split, line.id, isPaid))}
              style={styles.line}
            >
              <AppText weight="semibold" size={15} style={styles.name}>
                {`${line.qty}× ${line.name}`}
              </AppText>
              <AppText weight="semibold" size={15}>
                {numGrouping(itemTotal(line))}
              </AppText>
              <View style={[styles.badge, isNext && styles.badgeOfNext]}>
                <AppText weight="semibold" size={15} color={ink}>
                  {nameOf(bill)}
                </AppText>
                {canMove ? <ChevronRight size={16} color={ink} /> : null}
              </View>
            </TouchableOpacity>
          );
        })
      ) : (
        <View style={styles.other}>
          {mode === "rata" ? (
            <AppText color={colors.muted}>{t("bill_rata_hint")}</AppText>
          ) : (
            <ShareAmountFields
              typed={unpaidBills.map((bill) => typed[bill] ?? "")}
              total={order.total - paid}
              nameOf={(part) => nameOf(unpaidBills[part] ?? 0)}
              onType={(texts) =>
                setSplit({
                  ...split,
                  typed: typed.map((text, bill) => texts[unpaidBills.indexOf(bill)] ?? text),
                })
              }
            />
          )}
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  title: { paddingVertical: 10, paddingHorizontal: 16 },
  line: {
    flexDirection: "row",
    alignItems: "center",
    gap: 10,
    minHeight: 53,
    paddingVertical: 4,
    paddingLeft: 16,
    paddingRight: 12,
    borderTopWidth: 1,
    borderColor: colors.line,
  },
  name: { flex: 1, lineHeight: 20 },
  badge: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "center",
    gap: 4,
    minWidth: 84,
    height: 44,
    borderRadius: radius.lg,
    backgroundColor: colors.bg,
  },
  badgeOfNext: { backgroundColor: colors.navy },
  other: { gap: 10, padding: 16, paddingTop: 0 },
});
