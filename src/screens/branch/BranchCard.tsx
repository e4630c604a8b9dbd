import { StyleSheet, View } from "react-native";
import type { BranchInfo } from "../../backend/api/terminalApi";
import { colors, radius } from "../../ui/theme";
import { ChoiceCard } from "../terminal/ChoiceCard";

type BranchCardProps = { branch: BranchInfo; selected: boolean; onPress: () => void };

export function BranchCard({ branch, selected, onPress }: BranchCardProps) {
  return (
    <ChoiceCard
      letter="C"
      title={branch.name}
      sub={branch.id}
      selected={selected}
      onPress={onPress}
    >
      <View style={[styles.radio, selected && styles.radioSelected]}>
        {selected ? <View style={styles.dot} /> : null}
      </View>
    </ChoiceCard>
  );
}

const styles = StyleSheet.create({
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
