/*
 * Shows one amount field for each share of a bill and says whether the typed amounts add up to the
 * total. The parent owns the texts: typing in one field sends back a whole new list, and the next
 * render works out the difference from it. A green band means that the sum is exact, a red one
 * that it is over or short.
 */
import { StyleSheet, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { formatTypedAmount, readTypedAmount } from "../../base/money/typedAmount";
import { AppText } from "../../ui/AppText";
import { AppInput } from "../../ui/Input";
import { MoneyText } from "../../ui/Money";
import { NoticeBand } from "../../ui/NoticeBand";
import { colors, rp } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

type ShareAmountFieldsProps = {
  /** The typed amounts, one for each share. */
  typed: readonly string[];
  total: number;
  /**
   * Takes the position of the share, counted from 0. The name is shown and also serves as the
   * field's accessibility label.
   */
  nameOf: (part: number) => string;
  onType: (typed: readonly string[]) => void;
};

/**
 * Copies the list with one entry changed, so the caller's list stays as it was. A position outside
 * the list changes nothing: no entry is added.
 */
export function replaceAt<T>(list: readonly T[], position: number, value: T): readonly T[] {
  return list.map((each, index) => (index === position ? value : each));
}

/** Fields for the amount that each guest pays, and the amount that isn't divided yet. */
export function ShareAmountFields({ typed, total, nameOf, onType }: ShareAmountFieldsProps) {
  const { t } = useLang();
  // Positive if money is still to be divided, negative if too much was typed. With a total of
  // 100000, amounts of 60000 and 30000 leave 10000 and show "bill_short", while 60000 and 50000
  // give -10000 and show "bill_over" with 10000, as the sign is dropped for display.
  const remaining = total - typed.reduce((sum, text) => sum + readTypedAmount(text), 0);
  const isExact = remaining === 0;
  return (
    <>
      <MoneyText
        text={fillPlaceholders(t("bill_nom_hint"), { t: rp(total) })}
        color={colors.muted}
      />
      {typed.map((text, part) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a part has no other name
        <View key={part} style={styles.part}>
          <AppText weight="medium" size={15} style={styles.name}>
            {nameOf(part)}
          </AppText>
          <View style={styles.amount}>
            <AppInput
              accessibilityLabel={nameOf(part)}
              placeholder={rp(0)}
              inputMode="decimal"
              value={formatTypedAmount(text)}
              onChangeText={(next) => onType(replaceAt(typed, part, next))}
              boxStyle={styles.field}
            />
          </View>
        </View>
      ))}
      <AppText weight="medium" color={colors.muted}>
        {t("bill_remain")}
      </AppText>
      <NoticeBand
        tone={isExact ? "green" : "red"}
        text={
          isExact
            ? t("bill_pas")
            : fillPlaceholders(t(remaining < 0 ? "bill_over" : "bill_short"), {
                k: rp(Math.abs(remaining)),
              })
        }
      />
      {isExact ? null : <AppText color={colors.muted}>{t("bill_gate")}</AppText>}
    </>
  );
}

const styles = StyleSheet.create({
  part: { flexDirection: "row", alignItems: "center", gap: 12 },
  name: { flex: 1 },
  amount: { flex: 2 },
  field: { height: 48, paddingHorizontal: 14 },
});
