import { StyleSheet, TouchableOpacity, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { getTerminal } from "../../session/binding";
import { AppText } from "../../ui/AppText";
import { Check } from "../../ui/icons";
import { NoticeBand } from "../../ui/NoticeBand";
import { colors, radius } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

type BookingListHeadProps = {
  branchId: string;
  /** The number of bookings, or of today's if `todayOnly` is true; null until they are loaded. */
  count: number | null;
  todayOnly: boolean;
  onTodayOnly: (todayOnly: boolean) => void;
};

export function BookingListHead(props: BookingListHeadProps) {
  const { branchId, count, todayOnly, onTodayOnly } = props;
  const { t } = useLang();
  const branch = getTerminal().branchName.trim() || branchId || t("terminal_unbound_title");
  return (
    <View style={styles.head}>
      <View style={styles.row}>
        <View style={styles.words}>
          <AppText accessibilityRole="header" weight="bold" size={18}>
            {t("bok_list")}
          </AppText>
          <AppText color={colors.muted}>
            {count === null
              ? branch
              : `${branch} ${fillPlaceholders(t("bok_count"), { n: count })}`}
          </AppText>
        </View>
        <TouchableOpacity
          accessibilityRole="checkbox"
          aria-checked={todayOnly}
          onPress={() => onTodayOnly(!todayOnly)}
          style={styles.toggle}
        >
          <View style={[styles.box, todayOnly && styles.checked]}>
            {todayOnly ? <Check size={16} color={colors.white} /> : null}
          </View>
          <AppText weight="semibold" size={15} color={colors.navy}>
            {t("bok_today_only")}
          </AppText>
        </TouchableOpacity>
      </View>
      <AppText color={colors.muted}>{t("bok_open_hint")}</AppText>
      {branchId === "" ? <NoticeBand text={t("terminal_unbound_hint")} /> : null}
    </View>
  );
}

const styles = StyleSheet.create({
  head: { gap: 4 },
  row: { flexDirection: "row", alignItems: "center", gap: 12 },
  words: { flex: 1, gap: 2 },
  toggle: { flexDirection: "row", alignItems: "center", gap: 10, minHeight: 44 },
  box: {
    alignItems: "center",
    justifyContent: "center",
    width: 20,
    height: 20,
    borderRadius: radius.xs,
    borderWidth: 2,
    borderColor: colors.navy,
    backgroundColor: colors.card,
  },
  checked: { backgroundColor: colors.navy },
});
