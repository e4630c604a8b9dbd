/*
 * Turns the cashier's choice of cash into one entered amount, from which the button, the note and
 * the part payment all follow. A typed text takes precedence over a chosen card, and choosing a
 * card discards the text. Closing the bill needs at least the remaining amount, while a part
 * payment accepts anything above zero; both pass on the full amount handed over, including what
 * goes back as change.
 */
import { useState } from "react";
import { StyleSheet, TouchableOpacity, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { formatTypedAmount, readTypedAmount } from "../../base/money/typedAmount";
import { cashSuggestions } from "../../shop/payment/tenderChoices";
import { AppText } from "../../ui/AppText";
import { ChosenMark } from "../../ui/ChosenMark";
import { AppInput } from "../../ui/Input";
import { FittedMoney } from "../../ui/Money";
import { colors, radius, rp, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { isPaymentDisabled, type PayTabView } from "./payTab";
import type { OngoingPayment } from "./useOngoingPayment";

/** The tab for cash: the exact amount, a suggested one, or a typed one. */
export function useCashTab(pay: OngoingPayment): PayTabView {
  const { t } = useLang();
  const wide = useIsWide();
  /**
   * The chosen amount; null if none is chosen. "exact" stands for the amount due, which changes
   * with a tip or a voucher.
   */
  const [chosen, setChosen] = useState<number | "exact" | null>(null);
  // The text of the free amount. null hides the field, while an empty text shows it open and
  // empty. Pressing the "other" card again keeps what was typed.
  const [typed, setTyped] = useState<string | null>(null);
  const { due, remaining, change } = pay.amounts;
  const isTyped = typed !== null;
  // "exact" is resolved at each render and so follows the remaining amount, whereas a suggested
  // amount stays as chosen: if a tip raises 50,000 to 55,000, "exact" still suffices but a chosen
  // 50,000 is 5,000 short.
  const entered = isTyped ? readTypedAmount(typed) : chosen === "exact" ? remaining : (chosen ?? 0);
  // Without the check of due, a bill with nothing to pay would count as paid by an entered 0.
  const isEnough = due > 0 && entered >= remaining;

  const choose = (amount: number | "exact") => {
    // Has to be cleared, since a typed text would otherwise override the chosen card.
    setTyped(null);
    setChosen(amount);
  };
  const add = () => {
    // Adds the whole entered amount. What exceeds the amount due is given back as change.
    pay.addTender({ label: t("suc_m_cash"), method: "cash", amount: entered });
    // Both are reset so that the entered amount is 0 again. That disables the add button and keeps
    // a second press from adding the same cash twice.
    setTyped(null);
    setChosen(null);
  };

  // Never negative: 50,000 towards 75,000 leaves 25,000 missing, 100,000 leaves 0.
  const shortfall = Math.max(0, remaining - entered);
  const title =
    entered === 0
      ? fillPlaceholders(t("pay_cash_go"), { t: rp(remaining) })
      : isEnough
        ? `${fillPlaceholders(t("pay_cash_pay"), { t: rp(entered) })} ›`
        : fillPlaceholders(t("pay_cash_short"), { k: rp(shortfall) });
  // The change includes what earlier payments already left over: with 5,000 from before, 75,000
  // remaining and 100,000 entered, it is 30,000.
  const note =
    entered === 0
      ? ""
      : isEnough
        ? fillPlaceholders(t("pay_change_is"), {
            c: rp(change + entered - remaining),
            t: rp(entered),
          })
        : fillPlaceholders(t("pay_short_is"), { k: rp(shortfall), t: rp(entered) });

  // Serves all three kinds of card; an empty label or amount is left out. The name becomes the
  // React key, so the suggested amounts have to differ from each other.
  const renderAmountCard = (
    name: string,
    label: string,
    amount: string,
    isChosen: boolean,
    press: () => void,
  ) => (
    <TouchableOpacity
      key={name}
      accessibilityRole="radio"
      aria-checked={isChosen}
      accessibilityLabel={[label, amount].filter(Boolean).join(" ")}
      activeOpacity={0.7}
      onPress={press}
      style={[styles.card, wide ? styles.third : styles.half, isChosen && styles.chosen]}
    >
      {label ? (
        <AppText weight="semibold" size={wide ? 16 : 15}>
          {label}
        </AppText>
      ) : null}
      {amount ? (
        <FittedMoney
          text={amount}
          weight="bold"
          size={wide ? (label ? 24 : 28) : label ? 20 : 22}
          color={colors.navy}
          style={styles.money}
        />
      ) : null}
      {isChosen ? <ChosenMark /> : null}
    </TouchableOpacity>
  );
  // With nothing remaining the card isn't marked, even if "exact" is still the stored choice.
  const isExact = !isTyped && chosen === "exact" && remaining > 0;

  return {
    title: t("pay_cash_title"),
    panel: (
      <>
        <View accessibilityRole="radiogroup" style={[styles.cards, wide && styles.wideCards]}>
          {renderAmountCard("exact", t("pay_exact"), rp(remaining), isExact, () => choose("exact"))}
          {renderAmountCard("other", `${t("pay_other")} ›`, "", isTyped, () =>
            setTyped(typed ?? ""),
          )}
          {cashSuggestions(remaining).map((amount) =>
            renderAmountCard(String(amount), "", rp(amount), !isTyped && chosen === amount, () =>
              choose(amount),
            ),
          )}
        </View>
        {isTyped ? (
          <AppInput
            autoFocus
            label={t("pay_other_label")}
            placeholder="0"
            inputMode="decimal"
            value={formatTypedAmount(typed)}
            onChangeText={setTyped}
            boxStyle={styles.field}
            style={styles.amount}
          />
        ) : null}
      </>
    ),
    hint: entered === 0 ? t("pay_pick_nominal") : "",
    note,
    pay: {
      title,
      disabled: isPaymentDisabled(pay) || !isEnough,
      // handed is the whole entered amount, with no change subtracted.
      press: () => pay.close({ method: "cash", handed: entered }),
    },
    add: { disabled: entered === 0 || pay.isBusy, press: add },
  };
}

/**
 * The bases of 30% and 45% leave room for the gaps in rows of three and two cards, and flexGrow
 * fills the rest of the row.
 */
const styles = StyleSheet.create({
  cards: { flexDirection: "row", flexWrap: "wrap", gap: 8 },
  wideCards: { gap: 12 },
  card: {
    alignItems: "center",
    justifyContent: "center",
    paddingHorizontal: 8,
    borderRadius: radius.input,
    borderWidth: 1,
    borderColor: colors.stroke,
    backgroundColor: colors.card,
  },
  money: { alignSelf: "stretch" },
  third: { flexGrow: 1, flexBasis: "30%", minWidth: 140, height: 132 },
  half: { flexGrow: 1, flexBasis: "45%", height: 64 },
  chosen: { borderWidth: 2, borderColor: colors.navy, backgroundColor: colors.paleBlue },
  field: { height: 60, paddingHorizontal: 14 },
  amount: { fontSize: 24, fontFamily: "HKGrotesk-Bold" },
});
