import type { Ref } from "react";
import { StyleSheet, type TextInput, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { AppText } from "../../ui/AppText";
import { ErrorRow } from "../../ui/ErrorRow";
import { AppInput } from "../../ui/Input";
import { Panel } from "../../ui/Panel";
import { TotalRow } from "../../ui/TotalRow";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import type { EdcMachineChoice } from "./EdcMachinePicker";
import { CARD_DIGITS, type EdcPaymentState } from "./useEdcPayment";

type FieldProps = EdcPaymentState & { amount: number };

/**
 * The field for the approval code on the card machine's receipt. Without the code the payment can't
 * be saved.
 */
export function ApprovalCodeField(props: FieldProps & { ref: Ref<TextInput> }) {
  const { amount, approvalCode, typeApproval, ref } = props;
  const { t } = useLang();
  return (
    <View style={styles.approval}>
      <AppText accessibilityRole="header" weight="bold" size={16}>
        {t("edc_approval_title")}
      </AppText>
      {amount > 0 ? null : (
        <ErrorRow text={`${t("pay_empty_total")} ${t("pay_empty_total_sub")}`} />
      )}
      <AppInput
        ref={ref}
        accessibilityLabel={t("edc_approval_title")}
        inputMode="numeric"
        autoComplete="off"
        placeholder="••••••"
        value={approvalCode}
        onChangeText={typeApproval}
        style={styles.code}
      />
      <AppText size={13} color={colors.muted}>
        {t("edc_approval_ex")}
      </AppText>
    </View>
  );
}

export function CardDigitsField(props: FieldProps & { chosen: EdcMachineChoice }) {
  const { amount, cardDigits, typeCard, chosen } = props;
  const { t } = useLang();
  const { bank, machine } = chosen;
  return (
    <Panel title={t("edc_nominal_card")}>
      <TotalRow label={fillPlaceholders(t("edc_swipe"), { b: bank, t: machine })} amount={amount} />
      <AppInput
        label={t("edc_card4")}
        inputMode="numeric"
        autoComplete="off"
        placeholder={t("edc_card4_ph")}
        value={cardDigits}
        onChangeText={typeCard}
      />
      {cardDigits.length === CARD_DIGITS ? (
        <AppText color={colors.muted}>
          {fillPlaceholders(t("edc_card4_show"), { c: cardDigits, b: bank })}
        </AppText>
      ) : null}
    </Panel>
  );
}

const styles = StyleSheet.create({
  approval: { gap: 8 },
  code: { fontSize: 28, letterSpacing: 8, textAlign: "center" },
});
