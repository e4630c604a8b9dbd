import { StyleSheet, View } from "react-native";
import { AppText } from "./AppText";
import { colors, radius } from "./theme";
import type { Connectivity } from "./useConnectivity";
import { useLang } from "./useLang";

/** Whether the backend can be reached and its live messages arrive, as far as the app can tell. */
export const isFullyOnline = ({ online, wsConnected }: Connectivity) =>
  online !== false && wsConnected;

/** Shows "Online" in a screen's header if `isFullyOnline` is true, else "Offline". */
export function ConnectionBadge({ connectivity }: { connectivity: Connectivity }) {
  const { t } = useLang();
  const isOnline = isFullyOnline(connectivity);
  const dotColor = isOnline
    ? colors.white
    : connectivity.online === false
      ? colors.amber
      : colors.faint;
  return (
    <View style={[styles.badge, isOnline && styles.online]}>
      <View style={[styles.dot, { backgroundColor: dotColor }]} />
      <AppText weight="semibold" size={13} color={colors.white}>
        {t(isOnline ? "badge_online" : "badge_offline")}
      </AppText>
    </View>
  );
}

const styles = StyleSheet.create({
  badge: {
    flexDirection: "row",
    alignItems: "center",
    gap: 6,
    height: 28,
    paddingHorizontal: 10,
    borderRadius: radius.pill,
    backgroundColor: colors.navyDark,
  },
  online: { backgroundColor: colors.greenDark },
  dot: { width: 8, height: 8, borderRadius: 4 },
});
