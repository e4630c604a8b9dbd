import { useEffect, useState } from "react";
import { StyleSheet, View } from "react-native";
import type { TextKey } from "../../base/i18n/lookup";
import { fmtClockHM, fmtLongDate } from "../../base/time/format";
import { AppText } from "../../ui/AppText";
import { colors, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

const MINUTE_MS = 60_000;

type AttendanceClockProps = { stateKey: TextKey; isHere: boolean };

/** Shows the current time, and whether the signed-in user has clocked in. */
export function AttendanceClock({ stateKey, isHere }: AttendanceClockProps) {
  const { t, lang } = useLang();
  const wide = useIsWide();
  const now = useNow();
  const [time, amOrPm] = fmtClockHM(now, lang).split(/\s/);
  return (
    <View style={[styles.clock, wide && styles.wide]}>
      <AppText weight="bold" size={wide ? 88 : 44} color={colors.navy}>
        {time}
        {amOrPm ? (
          <AppText size={wide ? 44 : 22} color={colors.navy}>{` ${amOrPm}`}</AppText>
        ) : null}
      </AppText>
      <AppText size={wide ? 18 : 15}>{fmtLongDate(now, lang)}</AppText>
      <View style={styles.state}>
        <AppText size={wide ? 16 : 14} color={colors.muted}>
          {`${t("fallback_shift")} (08:00 - 16:00) ·`}
        </AppText>
        <View style={[styles.dot, { backgroundColor: isHere ? colors.green : colors.faint }]} />
        <AppText weight="bold" size={wide ? 16 : 14}>
          {t(stateKey)}
        </AppText>
      </View>
    </View>
  );
}

/** Returns the current time. Updates it exactly when the minute changes. */
function useNow(): Date {
  const [now, setNow] = useState(() => new Date());
  useEffect(() => {
    const timer = setTimeout(() => setNow(new Date()), MINUTE_MS - (now.getTime() % MINUTE_MS));
    return () => clearTimeout(timer);
  }, [now]);
  return now;
}

const styles = StyleSheet.create({
  clock: { alignItems: "center", gap: 4 },
  wide: { flexGrow: 1, justifyContent: "center", gap: 10 },
  state: { flexDirection: "row", alignItems: "center", gap: 8 },
  dot: { width: 10, height: 10, borderRadius: 5 },
});
