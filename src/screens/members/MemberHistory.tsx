import { StyleSheet, View } from "react-native";
import type { MemberHistoryLine } from "../../shop/members/memberHistory";
import { AppText } from "../../ui/AppText";
import { LoadingPlaceholder } from "../../ui/LoadingPlaceholder";
import { MoneyText } from "../../ui/Money";
import { NoticeBand } from "../../ui/NoticeBand";
import { colors, rp } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

type MemberHistoryProps = {
  /** null while the history is being read. */
  lines: readonly MemberHistoryLine[] | null;
  isOnline: boolean;
};

/** Lists a member's top-ups and purchases. */
export function MemberHistory({ lines, isOnline }: MemberHistoryProps) {
  const { t } = useLang();
  return (
    <View>
      <AppText accessibilityRole="header" weight="bold" size={15} style={styles.title}>
        {t("mem_history")}
      </AppText>
      {isOnline ? null : <NoticeBand text={t("mem_offline_note")} />}
      {lines ? null : <LoadingPlaceholder width="100%" height={44} />}
      {lines?.length === 0 ? <AppText color={colors.muted}>{t("mem_no_history")}</AppText> : null}
      {lines?.map(({ id, keterangan, tanggal, nominal }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: one payment can be in two of the lists
        <View key={`${id} ${index}`} style={styles.line}>
          <View style={styles.words}>
            <AppText weight="semibold" size={15} style={styles.text}>
              {keterangan}
            </AppText>
            <AppText size={13} color={colors.muted}>
              {tanggal}
            </AppText>
          </View>
          <MoneyText
            text={`${nominal < 0 ? "-" : "+"}${rp(Math.abs(nominal))}`}
            weight="semibold"
            size={15}
            color={nominal < 0 ? colors.text : colors.greenDark}
          />
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  title: { marginBottom: 4, lineHeight: 22 },
  line: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    minHeight: 44,
    paddingVertical: 4,
    borderBottomWidth: 1,
    borderColor: colors.line,
  },
  words: { flex: 1 },
  text: { lineHeight: 19 },
});
