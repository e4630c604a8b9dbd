import { StyleSheet, TouchableOpacity, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { type MenuFilter, type MenuView, sumFilteredCart } from "../../shop/menu/menuView";
import type { OpenBillStore } from "../../shop/orders/createOpenBillStore";
import { isOngkirVoucher } from "../../shop/vouchers/appliedVoucher";
import { useIsHeightCramped } from "../../ui/AboveKeyboard";
import { AppText } from "../../ui/AppText";
import { ChevronRight } from "../../ui/icons";
import { FittedMoney, MoneyText } from "../../ui/Money";
import { colors, radius, rp } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { useAmountDue } from "../order/useAmountDue";
import { selectWholeBill, useOpenBillPart } from "../order/useOpenBillPart";
import type { CashierActions } from "./useCashierActions";

type OrderBarProps = {
  open: OpenBillStore;
  steps: CashierActions;
  menu: MenuView | null;
  choice: MenuFilter;
  isBlocked: boolean;
};

/** The height in which this bar leaves room for a dish below the search and the categories. */
const HEIGHT_WITH_MENU = 400;

/**
 * The bar below the menu on a phone: the number of dishes, the amount due, and a button that opens
 * the bill. It is hidden while the keyboard leaves little height.
 */
export function OrderBar({ open, steps, menu, choice, isBlocked }: OrderBarProps) {
  const { t } = useLang();
  const isCramped = useIsHeightCramped(HEIGHT_WITH_MENU);
  const bill = useOpenBillPart(open, selectWholeBill);
  const { lines, voucher, ongkir, salesNum } = bill;
  const { totals, owed, collected } = useAmountDue(bill);
  // An order whose dishes were all removed can still be opened, because the cashier saves or
  // deletes it on the screen that this button opens.
  const isEmptied = lines.length === 0 && salesNum !== "";
  const isDisabled = isBlocked || (totals.count === 0 && !isEmptied);
  const ink = isDisabled ? colors.navyTint : colors.navyDark;

  const filteredSum = menu ? sumFilteredCart(menu, choice, lines) : { count: 0, amount: 0 };
  const notes = [
    totals.count > filteredSum.count &&
      fillPlaceholders(t("otherCategories"), {
        n: filteredSum.count,
        a: rp(filteredSum.amount),
        m: totals.count - filteredSum.count,
        t: totals.count,
        c: choice.category,
      }),
    voucher &&
      (isOngkirVoucher(voucher) && ongkir > 0
        ? `${t("ok_voucher")} ${voucher.code} · ${t("deliveryFee")} -${rp(totals.ongkirCut)}`
        : `${t("ok_voucher")} ${voucher.code} (-${rp(totals.voucherAmt)})`),
    ongkir > 0 &&
      !voucher &&
      `${t("deliveryFee")} ${rp(totals.ongkirNet)} - ${t("needOngkirHint")}`,
    collected !== "" && collected,
  ].filter((note) => typeof note === "string");

  if (isCramped) return null;
  return (
    <View style={styles.bar}>
      {notes.map((note) => (
        <MoneyText key={note} text={note} size={13} color={colors.navyTint} style={styles.note} />
      ))}
      {steps.orderNote ? (
        <AppText
          accessibilityRole="alert"
          weight="semibold"
          color={colors.white}
          style={styles.note}
        >
          {steps.orderNote}
        </AppText>
      ) : null}
      <TouchableOpacity
        accessibilityRole="button"
        accessibilityLabel={`${t("viewOrder")}, ${t("amountCount")} ${totals.count}, ${rp(owed)}`}
        aria-disabled={isDisabled}
        activeOpacity={0.8}
        disabled={isDisabled}
        onPress={steps.goCart}
        style={[styles.button, isDisabled && styles.off]}
      >
        <View style={[styles.count, isDisabled && styles.countOff]}>
          <AppText weight="semibold" size={12} color={ink}>
            {t("amountCount")}
          </AppText>
          <AppText weight="bold" size={22} color={ink} style={styles.number}>
            {totals.count}
          </AppText>
        </View>
        <FittedMoney
          text={`${t("viewOrder")} | ${rp(owed)}`}
          weight="bold"
          size={20}
          color={ink}
          style={styles.words}
        />
        <ChevronRight size={22} color={ink} />
      </TouchableOpacity>
    </View>
  );
}

const styles = StyleSheet.create({
  bar: { paddingTop: 8, paddingHorizontal: 12, paddingBottom: 12, backgroundColor: colors.navy },
  note: { marginBottom: 2, paddingHorizontal: 4, lineHeight: 18 },
  button: {
    flexDirection: "row",
    alignItems: "center",
    gap: 8,
    height: 64,
    marginTop: 6,
    paddingHorizontal: 5,
    paddingRight: 14,
    borderRadius: radius.input,
    backgroundColor: colors.orange,
  },
  off: { backgroundColor: `${colors.navyTint}33` },
  count: {
    alignItems: "center",
    justifyContent: "center",
    minWidth: 56,
    height: 54,
    borderRadius: radius.md,
    backgroundColor: colors.orangeDark,
  },
  countOff: { backgroundColor: "transparent" },
  number: { lineHeight: 26 },
  words: { flex: 1 },
});
