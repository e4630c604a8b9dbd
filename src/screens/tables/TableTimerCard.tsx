import { StyleSheet, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import type { TextKey } from "../../base/i18n/lookup";
import type { TableTimerConfig } from "../../shop/tables/tableTimers";
import { type ListedTimer, timeParts, timerStateOf } from "../../shop/tables/timerList";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { joinTexts } from "../../ui/joinTexts";
import { Panel } from "../../ui/Panel";
import { colors, radius, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

type TableTimerCardProps = {
  timer: ListedTimer;
  config: TableTimerConfig;
  onReset: () => void;
  onExtend: (minutes: number) => void;
};

const EXTENSIONS = [15, 30] as const;

const SECTIONS: Readonly<Record<string, TextKey>> = {
  Dalam: "tmr_sec_dalam",
  Teras: "tmr_sec_teras",
  VIP: "tmr_sec_vip",
};

const LOOKS = {
  fine: { ink: colors.greenDark, bar: colors.green, frame: null },
  warning: { ink: colors.amberDark, bar: colors.orange, frame: { borderColor: colors.orange } },
  over: { ink: colors.red, bar: colors.red, frame: { borderColor: colors.red } },
} as const;

export function TableTimerCard({ timer, config, onReset, onExtend }: TableTimerCardProps) {
  const { t } = useLang();
  const wide = useIsWide();
  const { id, section, elapsed, limit } = timer;
  const { state, minutes } = timerStateOf(timer, config);
  const { ink, bar, frame } = LOOKS[state];
  const sectionKey = SECTIONS[section];
  const percent = Math.min(100, Math.round((elapsed / limit) * 100)) || 0;
  const table = `${t("c_table")} ${id}`;
  const stateText = fillPlaceholders(t(state === "over" ? "tmr_over" : "tmr_left"), { n: minutes });
  const elapsedLabel = t(config.startMode === "duduk" ? "tmr_elapsed_seated" : "tmr_elapsed_order");
  const { hours, ...rest } = timeParts(elapsed);
  const time = joinTexts(
    [
      hours !== undefined && `${hours} ${t("tmr_u_hour")}`,
      rest.minutes !== undefined && `${rest.minutes} ${t("tmr_u_min")}`,
      rest.seconds !== undefined && `${rest.seconds} ${t("tmr_u_sec")}`,
    ],
    " ",
  );
  const renderButton = (title: string, onPress: () => void) => (
    <AppButton
      key={title}
      size="md"
      variant="secondary"
      fullWidth={false}
      title={title}
      accessibilityLabel={`${title}, ${table}`}
      onPress={onPress}
      style={styles.button}
    />
  );
  return (
    <Panel style={frame}>
      <View style={styles.head}>
        <AppText
          accessibilityRole="header"
          weight="bold"
          size={wide ? 18 : 17}
          style={styles.table}
        >
          {joinTexts([table, sectionKey ? t(sectionKey) : section])}
        </AppText>
        <AppText weight="semibold" size={wide ? 16 : 15} color={ink}>
          {joinTexts([stateText, config.enabled && t("tmr_live")], " • ")}
        </AppText>
      </View>
      <AppText size={wide ? 15 : 14} color={colors.muted}>
        {`${elapsedLabel} ${time} · ${fillPlaceholders(t("tmr_limit_is"), { n: limit })}`}
      </AppText>
      <View style={styles.track}>
        <View style={[styles.bar, { width: `${percent}%`, backgroundColor: bar }]} />
      </View>
      <View style={styles.buttons}>
        {renderButton(t("tmr_reset"), onReset)}
        {EXTENSIONS.map((n) =>
          renderButton(fillPlaceholders(t("tmr_extend_btn"), { n }), () => onExtend(n)),
        )}
      </View>
    </Panel>
  );
}

const styles = StyleSheet.create({
  head: { flexDirection: "row", alignItems: "center", gap: 12 },
  table: { flex: 1, lineHeight: 24 },
  track: { height: 8, overflow: "hidden", borderRadius: radius.pill, backgroundColor: colors.line },
  bar: { height: 8, borderRadius: radius.pill },
  buttons: { flexDirection: "row", gap: 8 },
  button: { flex: 1 },
});
