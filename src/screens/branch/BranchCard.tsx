import { StyleSheet, TouchableOpacity, View } from "react-native";
import type { BranchInfo } from "../../lib/api/terminalApi";
import { AppText } from "../../ui/AppText";
import { colors, radius } from "../../ui/theme";

type BranchCardProps = { branch: BranchInfo; selected: boolean; onPress: () => void };

export function BranchCard({ branch, selected, onPress }: BranchCardProps) {
  return (
    <TouchableOpacity
      accessibilityRole="radio"
      aria-checked={selected}
      accessibilityLabel={branch.name}
      activeOpacity={0.8}
      onPress={onPress}
      style={[styles.card, selected && styles.cardSelected]}
    >
      <View style={[styles.badge, selected && styles.badgeSelected]}>
        <AppText weight="bold" size={16} color={selected ? colors.white : colors.navy}>
          C
        </AppText>
      </View>
      <View style={styles.texts}>
        <AppText weight="semibold" size={16} numberOfLines={2}>
          {branch.name}
        </AppText>
        <AppText size={13} color={colors.muted} style={styles.id}>
          {branch.id}
        </AppText>
      </View>
      <View style={[styles.radio, selected && styles.radioSelected]}>
        {selected ? <View style={styles.dot} /> : null}
      </View>
    </TouchableOpacity>
  );
}

const styles = StyleSheet.create({
  card: {
    flexDirection: "row",
    alignItems: "center",
    gap: 14,
    minHeight: 76,
    padding: 14,
    borderRadius: radius.xl,
    borderWidth: 1.5,
    borderColor: colors.line,
    backgroundColor: colors.card,
  },
  cardSelected: { borderColor: colors.orange, backgroundColor: colors.paleOrange },
  badge: {
    width: 44,
    height: 44,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: radius.pill,
    backgroundColor: colors.paleBlue,
  },
  badgeSelected: { backgroundColor: colors.navy },
  texts: { flex: 1 },
  id: { marginTop: 2 },
  radio: {
    width: 24,
    height: 24,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: radius.pill,
    borderWidth: 2,
    borderColor: colors.stroke,
    backgroundColor: colors.card,
  },
  radioSelected: { borderColor: colors.orange },
  dot: { width: 12, height: 12, borderRadius: radius.pill, backgroundColor: colors.orange },
});
