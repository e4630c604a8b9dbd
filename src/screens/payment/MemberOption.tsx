import { StyleSheet, TouchableOpacity, View } from "react-native";
import type { MemberBalance } from "../../shop/members/memberBalances";
import { AppText } from "../../ui/AppText";
import { Money } from "../../ui/Money";
import { colors, radius } from "../../ui/theme";

type MemberOptionProps = { member: MemberBalance; isChosen: boolean; onPress: () => void };

export function MemberOption({ member, isChosen, onPress }: MemberOptionProps) {
  const { id, name, balance } = member;
  return (
    <TouchableOpacity
      accessibilityRole="radio"
      aria-checked={isChosen}
      onPress={onPress}
      style={[styles.card, isChosen && styles.chosen]}
    >
      <View style={styles.words}>
        <AppText weight="semibold" size={16} numberOfLines={1}>
          {name}
        </AppText>
        <AppText size={13} color={colors.muted}>
          {id}
        </AppText>
      </View>
      <Money
        amount={balance}
        weight="bold"
        size={17}
        color={balance > 0 ? colors.navy : colors.muted}
      />
    </TouchableOpacity>
  );
}

const styles = StyleSheet.create({
  card: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    minHeight: 60,
    marginBottom: 8,
    paddingHorizontal: 14,
    borderRadius: radius.lg,
    borderWidth: 1,
    borderColor: colors.line,
    backgroundColor: colors.card,
  },
  chosen: { borderColor: colors.navy, backgroundColor: colors.paleBlue },
  words: { flex: 1 },
});
