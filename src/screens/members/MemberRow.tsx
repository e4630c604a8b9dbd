import { memo } from "react";
import { StyleSheet, TouchableOpacity, View } from "react-native";
import type { MemberEntry } from "../../shop/members/memberList";
import { AppText } from "../../ui/AppText";
import { Money } from "../../ui/Money";
import { colors, numGrouping, useHasWideContent, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { idAndPhone, tierLine } from "./memberTexts";

/**
 * All rows have the same height. So a list with thousands of members can calculate its rows'
 * positions.
 */
export const memberRowHeight = (wide: boolean) => (wide ? 72 : 88);

type MemberRowProps = {
  member: MemberEntry;
  isChosen: boolean;
  onPress: (id: string) => void;
};

export const MemberRow = memo(function MemberRow({ member, isChosen, onPress }: MemberRowProps) {
  const { t } = useLang();
  const wide = useHasWideContent();
  const isTablet = useIsWide();
  const { id, nama, email, saldo, poin } = member;
  const renderSmallText = (text: string) => (
    <AppText size={13} color={colors.muted} numberOfLines={1} style={styles.small}>
      {text}
    </AppText>
  );
  const details = (
    <>
      {email ? renderSmallText(email) : null}
      {renderSmallText(tierLine(member))}
    </>
  );
  const label = renderSmallText(t("mem_balance"));
  return (
    <TouchableOpacity
      accessibilityRole="radio"
      aria-checked={isChosen}
      activeOpacity={0.8}
      onPress={() => onPress(id)}
      style={[styles.row, { height: memberRowHeight(isTablet) }, isChosen && styles.chosen]}
    >
      {isChosen ? <View style={styles.bar} /> : null}
      <View style={[styles.badge, isChosen && styles.chosenBadge]}>
        <AppText weight="bold" size={17} color={isChosen ? colors.white : colors.navyDark}>
          {[...nama][0]?.toUpperCase()}
        </AppText>
      </View>
      <View style={styles.words}>
        <AppText weight="semibold" size={wide ? 17 : 16} numberOfLines={1} style={styles.name}>
          {nama}
        </AppText>
        {renderSmallText(idAndPhone(member))}
        {isTablet ? null : details}
      </View>
      {wide ? <View style={styles.words}>{details}</View> : null}
      {wide ? <View style={styles.label}>{label}</View> : null}
      <View style={styles.figures}>
        {wide || isTablet ? null : label}
        <Money amount={saldo} weight="bold" size={17} style={styles.name} />
        {renderSmallText(`${numGrouping(poin)} ${t("mem_points")}`)}
      </View>
    </TouchableOpacity>
  );
});

const styles = StyleSheet.create({
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    paddingHorizontal: 16,
    borderBottomWidth: 1,
    borderColor: colors.line,
    backgroundColor: colors.card,
  },
  chosen: { backgroundColor: colors.paleBlue },
  bar: { position: "absolute", left: 0, top: 0, bottom: 0, width: 4, backgroundColor: colors.navy },
  badge: {
    alignItems: "center",
    justifyContent: "center",
    width: 44,
    height: 44,
    borderRadius: 22,
    backgroundColor: colors.navyTint,
  },
  chosenBadge: { backgroundColor: colors.navy },
  words: { flex: 1 },
  name: { lineHeight: 21 },
  small: { lineHeight: 16 },
  label: { alignSelf: "center", marginTop: -16 },
  figures: { alignItems: "flex-end", minWidth: 96 },
});
