import { StyleSheet, View } from "react-native";
import type { MemberEntry } from "../../shop/members/memberList";
import { AppText } from "../../ui/AppText";
import { Money } from "../../ui/Money";
import { colors, numGrouping, radius } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

/** The member's name, deposit and points, drawn as a membership card. */
export function MemberCard({ member }: { member: MemberEntry }) {
  const { t } = useLang();
  const { id, nama, tipe, saldo, poin } = member;
  return (
    <View style={styles.card}>
      <View style={[styles.circle, styles.upper]} />
      <View style={[styles.circle, styles.lower]} />
      <View>
        <AppText weight="bold" size={20} color={colors.white} numberOfLines={1}>
          {nama}
        </AppText>
        <AppText color={colors.navyTint}>{`${id} - ${tipe}`}</AppText>
      </View>
      <View style={styles.figures}>
        <Money amount={saldo} weight="bold" size={22} color={colors.white} />
        <AppText weight="semibold" size={15} color={colors.white}>
          {`${numGrouping(poin)} ${t("mem_points")}`}
        </AppText>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  card: {
    justifyContent: "space-between",
    overflow: "hidden",
    height: 132,
    marginHorizontal: -4,
    padding: 16,
    borderRadius: radius.xl,
    backgroundColor: colors.navy,
  },
  circle: {
    position: "absolute",
    width: 150,
    height: 150,
    borderRadius: 75,
    backgroundColor: `${colors.navyTint}1A`,
  },
  upper: { top: -55, right: -12 },
  lower: { top: 50, right: -52 },
  figures: { flexDirection: "row", alignItems: "baseline", justifyContent: "space-between" },
});
