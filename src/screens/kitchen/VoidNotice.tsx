import { StyleSheet, TouchableOpacity } from "react-native";
import type { VoidedDishes } from "../../shop/kitchen/voidedDishes";
import { AppText } from "../../ui/AppText";
import { Check } from "../../ui/icons";
import { ScrollView } from "../../ui/scrolling";
import { colors, useIsWide } from "../../ui/theme";
import { SECOND_TAP_MS, useIsSettled } from "../../ui/useIsSettled";
import { useLang } from "../../ui/useLang";
import { useWallLayout } from "../displays/useWallLayout";
import { describeVoid } from "./ticketLook";

type VoidNoticeProps = {
  voids: readonly VoidedDishes[];
  /** The numbers of all tickets in the list. */
  numbers: readonly string[];
  onSeen: () => void;
};

/**
 * How many voids are visible at once. Further ones can be scrolled to, so that the tickets aren't
 * covered.
 */
const MAX_VISIBLE_VOIDS = 3;

/**
 * Says which dishes were voided, so that the cook stops making them. It stays for hours, until
 * somebody taps it.
 */
export function VoidNotice({ voids, numbers, onSeen }: VoidNoticeProps) {
  const { t } = useLang();
  const wide = useIsWide();
  const { size } = useWallLayout();
  // A tap in the first moment was probably meant for a ticket, so it doesn't close the notice.
  const isSettled = useIsSettled(voids, [], SECOND_TAP_MS);
  // Orders that were voided completely are no longer in the list of tickets.
  const allNumbers = [...numbers, ...voids.map(({ no }) => no)];
  const lineHeight = size(40, 24);
  return (
    <TouchableOpacity
      accessibilityRole="button"
      accessibilityLiveRegion="assertive"
      disabled={!isSettled}
      onPress={onSeen}
      style={[styles.band, wide && styles.wide]}
    >
      <ScrollView
        persistentScrollbar
        style={[styles.texts, { maxHeight: MAX_VISIBLE_VOIDS * lineHeight }]}
      >
        {voids.map((each) => (
          <AppText
            key={each.no}
            weight="bold"
            size={size(32, 18)}
            color={colors.white}
            style={{ lineHeight }}
          >
            {`${t("hist_st_void")}: ${describeVoid(each, allNumbers)}`}
          </AppText>
        ))}
      </ScrollView>
      {voids.length > 1 ? (
        <AppText weight="bold" size={size(32, 18)} color={colors.white}>
          {voids.length}
        </AppText>
      ) : null}
      <Check size={wide ? 36 : 24} color={colors.white} />
    </TouchableOpacity>
  );
}

const styles = StyleSheet.create({
  band: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    minHeight: 48,
    paddingVertical: 8,
    paddingHorizontal: 16,
    backgroundColor: colors.red,
  },
  wide: { minHeight: 64, paddingHorizontal: 24 },
  texts: { flex: 1 },
});
