import { StyleSheet, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { getCachedCurrency } from "../../base/money/currency";
import { sebut } from "../../base/money/inWords";
import { formatTypedAmount } from "../../base/money/typedAmount";
import { AmountField } from "../../ui/AmountField";
import { AppText } from "../../ui/AppText";
import { MoneyText } from "../../ui/Money";
import { Panel } from "../../ui/Panel";
import { colors, rp, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { AddAmountButtons } from "./AddAmountButtons";
import type { ShiftOpeningForm } from "./useShiftOpening";

const FLOATS = {
  IDR: { chips: [50_000, 100_000, 200_000, 500_000, 1_000_000], cap: 10_000_000 },
  AUD: { chips: [20, 50, 100, 200, 500], cap: 10_000 },
};

type OpeningFloatFormProps = {
  opening: ShiftOpeningForm;
  /**
   * Shows a hint that the merchant requires this count before the first sale. The amount has to be
   * entered even without this hint.
   */
  isRequired: boolean;
};

/** Asks how much cash is in the drawer before the first sale. */
export function OpeningFloatForm({ opening, isRequired }: OpeningFloatFormProps) {
  const { t, lang } = useLang();
  const wide = useIsWide();
  const { typed, setTyped, amount } = opening;
  const { chips, cap } = FLOATS[getCachedCurrency().code === "AUD" ? "AUD" : "IDR"];
  const amountInWords = lang === "id" ? `${sebut(amount)} rupiah` : rp(amount);
  return (
    <Panel title={t("shf_cash_open")}>
      <View style={styles.hints}>
        <AppText size={15} color={colors.muted}>
          {t("shf_cash_hint")}
        </AppText>
        {isRequired ? <AppText color={colors.muted}>{t("shf_policy_cash")}</AppText> : null}
      </View>
      <AmountField
        label={t("shf_cash_open")}
        value={formatTypedAmount(typed)}
        onChangeText={setTyped}
      />
      <MoneyText
        text={amount > 0 ? amountInWords : t("shf_zero_hint")}
        weight={amount > 0 ? "semibold" : "regular"}
        size={wide ? 18 : 15}
        color={amount > 0 ? colors.text : colors.muted}
        style={styles.inWords}
      />
      <AddAmountButtons
        amounts={chips}
        chosen={amount}
        onAdd={(chip) => setTyped(String(Math.min(amount + chip, cap)))}
      />
      <MoneyText
        text={fillPlaceholders(t("shf_chip_hint"), { m: rp(cap) })}
        size={13}
        color={colors.muted}
      />
    </Panel>
  );
}

const styles = StyleSheet.create({
  hints: { gap: 2, marginTop: -6 },
  inWords: { textAlign: "right" },
});
