import { StyleSheet, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { formatTypedAmount } from "../../base/money/typedAmount";
import { TIP_CHOICES, type TipChoice } from "../../shop/payment/calculatePayAmounts";
import { AppText } from "../../ui/AppText";
import { SegmentedControl } from "../../ui/ChoiceChips";
import { AppInput } from "../../ui/Input";
import { MoneyText } from "../../ui/Money";
import { colors, rp } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import type { OngoingPayment } from "./useOngoingPayment";

/** Lets the guests add a tip: a percentage of the bill, or a typed amount. */
export function TipBox({ state, amounts, setTip }: OngoingPayment) {
  const { t } = useLang();
  const { tipChoice, tipText } = state;
  const names: Record<TipChoice, string> = {
    none: t("pay_tip_none"),
    p5: "5%",
    p10: "10%",
    p15: "15%",
    custom: t("pay_tip_custom"),
  };
  return (
    <View style={styles.box}>
      <View style={styles.head}>
        <AppText weight="bold" size={15} style={styles.title}>
          {t("pay_tip_title")}
        </AppText>
        {amounts.tip > 0 ? (
          <MoneyText
            text={fillPlaceholders(t("pay_tip_added"), { d: rp(amounts.tip) })}
            weight="semibold"
            color={colors.greenDark}
          />
        ) : null}
      </View>
      <AppText size={13} color={colors.muted}>
        {t("pay_tip_sub")}
      </AppText>
      <SegmentedControl
        choices={TIP_CHOICES}
        labelOf={(choice) => names[choice]}
        chosen={tipChoice}
        onChoose={(choice) => setTip({ tipChoice: choice, tipText })}
      />
      {tipChoice === "custom" ? (
        <AppInput
          accessibilityLabel={t("pay_tip_custom")}
          placeholder={rp(0)}
          inputMode="decimal"
          value={formatTypedAmount(tipText)}
          onChangeText={(text) => setTip({ tipChoice, tipText: text })}
          boxStyle={styles.field}
        />
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  box: { gap: 6 },
  head: { flexDirection: "row", alignItems: "baseline", gap: 8 },
  title: { flex: 1 },
  field: { height: 48, paddingHorizontal: 14 },
});
