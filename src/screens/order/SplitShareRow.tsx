/*
 * Lays out one share as a row: name and amount, a link that changes the mark, and a pay button.
 * The row keeps no state, so a press only calls back, and the look changes when the parent passes
 * a new `isPaid`.
 */
import { StyleSheet, View } from "react-native";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { Money } from "../../ui/Money";
import { TextLink } from "../../ui/TextLink";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

type SplitShareRowProps = {
  name: string;
  amount: number;
  /**
   * Swaps the amount for the paid text, changes the link to "bill_unmark" and removes the pay
   * button. To pay a marked share, the cashier must first take the mark away.
   */
  isPaid: boolean;
  /**
   * Only disables the button, which stays visible. It has no effect on the mark, so a share that
   * can't be paid can still be marked.
   */
  canPay: boolean;
  onPay: () => void;
  /**
   * Called for both marking and unmarking, so the parent must flip the current value.
   */
  onMark: () => void;
};

/**
 * One guest's share of a split bill, with buttons to pay it or to mark it as paid. The mark is only
 * a note for the cashier: it saves no payment.
 */
export function SplitShareRow({ name, amount, isPaid, canPay, onPay, onMark }: SplitShareRowProps) {
  const { t } = useLang();
  return (
    <View style={styles.part}>
      <View style={styles.words}>
        <AppText color={colors.muted}>{name}</AppText>
        {isPaid ? (
          <AppText weight="bold" size={17} color={colors.greenDark}>
            {t("bill_lunas")}
          </AppText>
        ) : (
          <Money amount={amount} weight="bold" size={17} />
        )}
      </View>
      <TextLink
        title={t(isPaid ? "bill_unmark" : "bill_mark")}
        color={colors.blueDark}
        onPress={onMark}
        style={styles.mark}
      />
      {isPaid ? null : (
        <AppButton
          variant="navy"
          size="md"
          fullWidth={false}
          disabled={!canPay}
          title={`${t("bill_pay")} ›`}
          onPress={onPay}
          style={styles.pay}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  part: {
    flexDirection: "row",
    alignItems: "center",
    gap: 8,
    paddingTop: 10,
    borderTopWidth: 1,
    borderColor: colors.line,
  },
  words: { flex: 1 },
  mark: { minHeight: 48, paddingHorizontal: 8 },
  pay: { height: 48, minWidth: 96 },
});
