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
  const unpaidBills = isPaid.flatMap((isDone, partIndex) => (isDone ? [] : [partIndex]));
  const paid = amounts.reduce((sum, amount, partIndex) => {
    if (!isPaid[partIndex]) return sum;
    return (
      sum + (partIndex === 0 && earlier > 0 ? amount : readTypedAmount(typed[partIndex] ?? ""))
    );
  }, 0);
  const nameOf = (partIndex: number) => fillPlaceholders(t("sp_name"), { n: partIndex + 1 });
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
          const partIndex = partOf[line.id] ?? 0;
          const isNext = partIndex === next;
          const canMove = !isPaid[partIndex] && unpaidBills.length > 1;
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
                  {nameOf(partIndex)}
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
              typed={unpaidBills.map((partIndex) => typed[partIndex] ?? "")}
              total={order.total - paid}
              nameOf={(part) => nameOf(unpaidBills[part] ?? 0)}
              onType={(texts) =>
                setSplit({
                  ...split,
                  typed: typed.map(
                    (text, partIndex) => texts[unpaidBills.indexOf(partIndex)] ?? text,
                  ),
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
