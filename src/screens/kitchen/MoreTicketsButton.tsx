import { StyleSheet, TouchableOpacity } from "react-native";
import { elapsedOf, type KitchenTicket } from "../../shop/kitchen/ticket";
import { AppText } from "../../ui/AppText";
import { ArrowDown, ArrowUp } from "../../ui/icons";
import { colors, radius, useIsWide } from "../../ui/theme";

/** No guest waits longer than this. An older ticket was served, but never marked as served. */
const LONGEST_WAIT_MS = 8 * 3_600_000;

type MoreTicketsButtonProps = {
  /** The tickets of the list. */
  tickets: readonly KitchenTicket[];
  /** The index of the first visible ticket. `to`: that of the first one below the visible part. */
  visible: { from: number; to: number };
  now: number;
  onPress: (oldest: KitchenTicket) => void;
};

/**
 * A button that says how many unserved tickets of the last eight hours are below the visible part
 * of the list, and for how long the oldest has been waiting. It scrolls to that ticket. If all that
 * is visible or below is served, the button is about the tickets above.
 */
export function MoreTicketsButton({ tickets, visible, now, onPress }: MoreTicketsButtonProps) {
  const wide = useIsWide();
  const { from, to } = visible;
  // `since` is NaN if the time isn't known. Such a ticket counts.
  const isUnserved = ({ status, since }: KitchenTicket) =>
    status !== "Selesai" && !(now - since > LONGEST_WAIT_MS);
  // After the filter has changed, `from` can be beyond the end of the list for a moment.
  const areAbove = from < tickets.length && !tickets.slice(from).some(isUnserved);
  const waiting = tickets.slice(areAbove ? 0 : to).filter(isUnserved);
  if (waiting.length === 0) return null;
  const oldest = waiting.reduce((a, b) => (b.since < a.since ? b : a));
  const { text, isLate } = elapsedOf(oldest, now);
  const Arrow = areAbove ? ArrowUp : ArrowDown;
  return (
    <TouchableOpacity
      accessibilityRole="button"
      onPress={() => onPress(oldest)}
      style={[styles.hint, { backgroundColor: isLate ? colors.red : colors.navy }]}
    >
      <Arrow size={wide ? 26 : 20} color={colors.white} />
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
