import { StyleSheet, View } from "react-native";
import type { TableTimerConfig } from "../../shop/tables/tableTimers";
import { AppText } from "../../ui/AppText";
import { ChoiceChips } from "../../ui/ChoiceChips";
import { AppInput } from "../../ui/Input";
import { joinTexts } from "../../ui/joinTexts";
import { Panel } from "../../ui/Panel";
import { SwitchRow } from "../../ui/SwitchRow";
import { colors, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

type TableTimerSettingsProps = {
  config: TableTimerConfig;
  onChange: (change: Partial<TableTimerConfig>) => void;
};

const START_MODES = ["duduk", "order"] as const;

export function TableTimerSettings({ config, onChange }: TableTimerSettingsProps) {
  const { t } = useLang();
  const wide = useIsWide();
  const { enabled, limit, warnBefore, startMode, autoExtend } = config;
  const isSeated = startMode === "duduk";
  return (
    <Panel>
      <View style={wide ? styles.columns : styles.group}>
        <View style={[styles.group, wide && styles.column]}>
          <SwitchRow
            label={t("tmr_enable")}
            detail={t(isSeated ? "tmr_run_seated" : "tmr_run_order")}
            on={enabled}
            onPress={() => onChange({ enabled: !enabled })}
          />
          <View style={styles.fields}>
            <View style={styles.field}>
              <AppInput
                label={t("tmr_limit_label")}
                placeholder="90"
                inputMode="numeric"
                value={limit}
                onChangeText={(text) => onChange({ limit: text })}
              />
            </View>
            <View style={styles.field}>
              <AppInput
                label={t("tmr_warn_label")}
                placeholder="10"
                inputMode="numeric"
                value={warnBefore}
                onChangeText={(text) => onChange({ warnBefore: text })}
              />
            </View>
          </View>
        </View>
        <View style={[styles.group, wide && styles.column]}>
          <AppText size={wide ? 15 : 14}>{t("tmr_start_label")}</AppText>
          <ChoiceChips
            choices={START_MODES}
            labelOf={(mode) => t(mode === "duduk" ? "tmr_mode_seated" : "tmr_mode_order")}
            chosen={startMode}
            onChoose={(mode) => onChange({ startMode: mode })}
          />
          <SwitchRow
            label={t("tmr_extend_label")}
            on={autoExtend}
            onPress={() => onChange({ autoExtend: !autoExtend })}
          />
          <AppText size={wide ? 14 : 13} color={colors.muted} style={styles.note}>
            {joinTexts(
              [
                t(isSeated ? "tmr_note_seated" : "tmr_note_order"),
                autoExtend && t("tmr_note_extend"),
              ],
              " ",
            )}
          </AppText>
        </View>
      </View>
    </Panel>
  );
}

const styles = StyleSheet.create({
  columns: { flexDirection: "row", gap: 32 },
  column: { flex: 1 },
  group: { gap: 10 },
  // Labels can have one or two lines. The fields are aligned at the bottom.
  fields: { flexDirection: "row", alignItems: "flex-end", gap: 12 },
  field: { flex: 1 },
  note: { lineHeight: 20 },
});
