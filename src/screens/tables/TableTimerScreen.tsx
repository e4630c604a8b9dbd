import { useEffect } from "react";
import { StyleSheet, View } from "react-native";
import { logAndReturn } from "../../base/failures";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { describeRounding, loadMerchantRounding } from "../../shop/posConfig/merchantRounding";
import { type TableTimer, timerLimit } from "../../shop/tables/tableTimers";
import {
  changeListedTimers,
  extendTimerIfOver,
  listTimers,
  warningMinutes,
} from "../../shop/tables/timerList";
import { AppText } from "../../ui/AppText";
import { EmptyState } from "../../ui/EmptyState";
import { Clock } from "../../ui/icons";
import { Screen } from "../../ui/Screen";
import { ScrollView } from "../../ui/scrolling";
import { colors, useIsWide, wideCenterLg } from "../../ui/theme";
import { useFreshData } from "../../ui/useFreshData";
import { useLang } from "../../ui/useLang";
import { goBack } from "../navigation";
import { TableTimerCard } from "./TableTimerCard";
import { TableTimerSettings } from "./TableTimerSettings";
import { useTableTimerConfig } from "./useTableTimerConfig";

const TICK_MS = 10_000;

const load = async () => {
  const [timers, rounding] = await Promise.all([listTimers(), loadMerchantRounding()]);
  return { timers, rounding };
};

/**
 * Shows how long the guests of each occupied table have sat there, and how much of their time is
 * left.
 */
export function TableTimerScreen() {
  const { t } = useLang();
  const wide = useIsWide();
  const [config, changeConfig] = useTableTimerConfig();
  const { data, readAgain } = useFreshData(load);
  const { enabled, autoExtend } = config ?? {};

  useEffect(() => {
    if (!enabled) return;
    const leaveUnchanged = (timer: TableTimer) => timer;
    const tick = () =>
      changeListedTimers(autoExtend ? extendTimerIfOver : leaveUnchanged).then(
        readAgain,
        logAndReturn("update the tables' timers"),
      );
    const timer = setInterval(tick, TICK_MS);
    return () => clearInterval(timer);
  }, [enabled, autoExtend, readAgain]);

  const changeTimer = (id: string, change: (timer: TableTimer) => Partial<TableTimer>) =>
    changeListedTimers((timer) => (timer.id === id ? { ...timer, ...change(timer) } : timer)).then(
      readAgain,
      () => {},
    );

  const renderNote = (text: string) => (
    <AppText size={wide ? 14 : 13} color={colors.muted} style={styles.note}>
      {text}
    </AppText>
  );
  return (
    <Screen title={t("title_timer")} sub={t("tmr_sub")} onBack={goBack}>
      {config && data ? (
        <ScrollView
          contentContainerStyle={[
            styles.content,
            wide && [wideCenterLg, styles.wide],
            { paddingBottom: 16 },
          ]}
        >
          <TableTimerSettings config={config} onChange={changeConfig} />
          <AppText
            accessibilityRole="header"
            weight="bold"
            size={wide ? 19 : 18}
            style={styles.title}
          >
            {t("tmr_running")}
          </AppText>
          {data.timers.length === 0 ? (
            <EmptyState icon={Clock} title={t("tmr_none")} text={t("tmr_none_hint")} />
          ) : null}
          <View style={styles.cards}>
            {data.timers.map((timer) => (
              <View key={timer.id} style={wide ? styles.half : styles.whole}>
                <TableTimerCard
                  timer={timer}
                  config={config}
                  onReset={() =>
                    changeTimer(timer.id, () => ({ elapsed: 0, limit: timerLimit(config) }))
                  }
                  onExtend={(minutes) =>
                    changeTimer(timer.id, ({ limit }) => ({ limit: limit + minutes }))
                  }
                />
              </View>
            ))}
          </View>
          <View>
            {renderNote(fillPlaceholders(t("tmr_foot"), { n: warningMinutes(config) }))}
            {data.rounding
              ? renderNote(describeRounding(t("tmr_round_info"), data.rounding))
              : null}
          </View>
        </ScrollView>
      ) : null}
    </Screen>
  );
}

const styles = StyleSheet.create({
  content: { flexGrow: 1, gap: 12, padding: 12 },
  wide: { padding: 16 },
  title: { marginTop: 4, lineHeight: 24 },
  cards: { flexDirection: "row", flexWrap: "wrap", gap: 12 },
  half: { flexGrow: 1, flexBasis: "45%", maxWidth: "49.5%" },
  whole: { width: "100%" },
  note: { lineHeight: 20 },
});
