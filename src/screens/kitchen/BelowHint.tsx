import { StyleSheet, TouchableOpacity } from "react-native";
import { elapsedOf, type KitchenTicket } from "../../shop/kitchen/ticket";
import { AppText } from "../../ui/AppText";
import { ArrowDown } from "../../ui/icons";
import { colors, radius, useIsWide } from "../../ui/theme";

type BelowHintProps = {
  /** Those below the edge. */
  tickets: readonly KitchenTicket[];
  now: number;
  onPress: () => void;
};

/** How many tickets wait out of sight, and for how long the oldest does: the newest stand on top. */
export function BelowHint({ tickets, now, onPress }: BelowHintProps) {
  const wide = useIsWide();
  const waiting = tickets.filter(({ status }) => status !== "Selesai");
  if (waiting.length === 0) return null;
  const oldest = waiting.reduce((a, b) => (b.since < a.since ? b : a));
  const { text, isLate } = elapsedOf(oldest, now);
  return (
    <TouchableOpacity
      accessibilityRole="button"
      onPress={onPress}
      style={[styles.hint, { backgroundColor: isLate ? colors.red : colors.navy }]}
    >
      <ArrowDown size={wide ? 26 : 20} color={colors.white} />
      <AppText weight="bold" size={wide ? 24 : 16} color={colors.white}>
        {[waiting.length, isLate ? `${text} !` : text].filter(Boolean).join(" - ")}
      </AppText>
    </TouchableOpacity>
  );
}

const styles = StyleSheet.create({
  hint: {
    position: "absolute",
    right: 16,
    bottom: 16,
    flexDirection: "row",
    alignItems: "center",
    gap: 8,
    minHeight: 48,
    paddingHorizontal: 18,
    borderRadius: radius.pill,
  },
});
