import type { ReactNode } from "react";
import { StyleSheet, TouchableOpacity, View } from "react-native";
import { AppText } from "../../ui/AppText";
import { colors, radius } from "../../ui/theme";

type ChoiceCardProps = {
  letter: string;
  title: string;
  sub: string;
  /** Whether the card is selected. Leave it out if a tap opens the next step immediately. */
  selected?: boolean;
  onPress: () => void;
  /** Shown at the right end of the card. */
  children: ReactNode;
};

/** A card for a branch or terminal that can be chosen for this device. */
export function ChoiceCard(props: ChoiceCardProps) {
  const { letter, title, sub, selected, onPress, children } = props;
  return (
    <TouchableOpacity
      accessibilityRole={selected === undefined ? "button" : "radio"}
      aria-checked={selected}
      activeOpacity={0.8}
      onPress={onPress}
      style={[styles.card, selected && styles.cardSelected]}
    >
      <View aria-hidden style={[styles.badge, selected && styles.badgeSelected]}>
        <AppText weight="bold" size={16} color={selected ? colors.white : colors.navy}>
          {letter}
        </AppText>
      </View>
      <View style={styles.texts}>
        <AppText weight="semibold" size={16} numberOfLines={2}>
          {title}
        </AppText>
        <AppText size={13} color={colors.muted} style={styles.sub}>
          {sub}
        </AppText>
      </View>
      {children}
    </TouchableOpacity>
  );
}

const styles = StyleSheet.create({
  card: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    minHeight: 76,
    padding: 14,
    borderRadius: radius.xl,
    borderWidth: 1.5,
    borderColor: colors.line,
    backgroundColor: colors.card,
  },
  cardSelected: { borderColor: colors.orange, backgroundColor: colors.paleOrange },
  badge: {
    width: 40,
    height: 40,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: radius.pill,
    backgroundColor: colors.paleBlue,
  },
  badgeSelected: { backgroundColor: colors.navy },
  texts: { flex: 1 },
  sub: { marginTop: 2 },
});
