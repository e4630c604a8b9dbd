import { StyleSheet, View } from "react-native";
import { SUPERVISOR_V1_LIMITS } from "../../staff/access/terminalApproval";
import { AppText } from "../../ui/AppText";
import { ChoiceChips } from "../../ui/ChoiceChips";
import { AppInput } from "../../ui/Input";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import type { VoidReasonState } from "./useVoidReason";

export function VoidReasonPicker({ why }: { why: VoidReasonState }) {
  const { t } = useLang();
  return (
    <>
      <View style={styles.reasons}>
        <AppText weight="semibold" size={15}>
          {t("cx_reason")}
        </AppText>
        {why.needsNote ? (
          <AppText size={15} color={colors.muted}>
            {t("cx_server_empty")}
          </AppText>
        ) : null}
        {why.choices.length > 0 ? (
          <ChoiceChips
            isOnGround
            choices={why.choices}
            labelOf={(reason) => reason}
            chosen={why.chosen}
            onChoose={why.choose}
          />
        ) : null}
      </View>
      <AppInput
        label={t("c_note_opt")}
        placeholder={t("cx_note_ph")}
        value={why.note}
        onChangeText={why.setNote}
        maxLength={SUPERVISOR_V1_LIMITS.reasonMax}
      />
    </>
  );
}

const styles = StyleSheet.create({ reasons: { gap: 8 } });
