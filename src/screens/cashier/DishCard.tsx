import { memo, useRef } from "react";
import { type GestureResponderEvent, StyleSheet, TouchableOpacity, View } from "react-native";
import { AppText } from "../../ui/AppText";
import { Plus } from "../../ui/icons";
import { Money } from "../../ui/Money";
import { colors, radius } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { useOwnFingers } from "../../ui/useOwnFingers";
import { EditDishLink } from "./EditDishLink";
import { type DishProps, useDishOnBill } from "./useDishOnBill";

/** The card's height with the gap to the next row. */
export const CARD_ROW_HEIGHT = 112;
export const CARD_HEIGHT = 104;

/**
 * A tap on the link counts as repeated if it follows a tap on the card within `ms`, less than
 * `reach` pixels above or below it.
 */
const REPEATED_TAP = { ms: 700, reach: 32 };

/**
 * A dish in the menu on a tablet. A tap on the card adds one to the bill. Once the dish is on the
 * bill, a link on the card opens its editor.
 */
export const DishCard = memo(function DishCard(props: DishProps) {
  const { item, onEdit, onRestore } = props;
  const { line, lineKey, count, isChanged, isClosed, add } = useDishOnBill(props);
  const lastTap = useRef({ y: 0, at: Number.NEGATIVE_INFINITY });
  const addAndStoreTap = ({ nativeEvent }: GestureResponderEvent) => {
    lastTap.current = { y: nativeEvent.pageY, at: performance.now() };
    add();
  };
  /**
   * Wraps a press on the link. The link appears after the first tap, perhaps under the finger of a
   * cashier who taps quickly to add several. Such a tap adds one more dish instead of opening the
   * editor.
   */
  const unlessRepeatedTap = (press: (key: string) => void) => (event: GestureResponderEvent) => {
    const { y, at } = lastTap.current;
    const isNear = Math.abs(event.nativeEvent.pageY - y) < REPEATED_TAP.reach;
    if (isNear && performance.now() - at < REPEATED_TAP.ms) addAndStoreTap(event);
    else press(lineKey);
  };
  return (
    <View style={styles.cell}>
      <TouchableOpacity
        accessibilityRole="button"
        accessibilityLabel={item.name}
        aria-disabled={isClosed}
        activeOpacity={0.7}
        disabled={isClosed}
        {...useOwnFingers(addAndStoreTap)}
        style={[
          styles.card,
          item.soldOut && styles.soldOut,
          count > 0 && styles.inCart,
          isChanged && styles.changed,
        ]}
      >
        <View style={styles.words}>
          <AppText
            weight="semibold"
            size={17}
            color={isClosed ? colors.muted : colors.text}
            numberOfLines={2}
            style={styles.name}
          >
            {item.name}
          </AppText>
          <Money
            amount={item.price}
            weight="medium"
            size={15}
            // With the system's larger text, the price would cover the link below.
            allowFontScaling={false}
            color={colors.muted}
          />
        </View>
        {item.soldOut ? <SoldOutBadge count={count} /> : <Count count={count} />}
      </TouchableOpacity>
      <EditDishLink
        line={line}
        onEdit={unlessRepeatedTap(onEdit)}
        onRestore={unlessRepeatedTap(onRestore)}
      />
    </View>
  );
});

function Count({ count }: { count: number }) {
  return (
    <View style={styles.ring}>
      <View style={[styles.count, count > 0 && styles.counted]}>
        {count > 0 ? (
          <AppText weight="bold" size={count > 99 ? 17 : 24} color={colors.white}>
            {count}
          </AppText>
        ) : (
          <Plus size={22} color={colors.navyDark} />
        )}
      </View>
    </View>
  );
}

/**
 * Says that a dish is sold out. `count`: how many are on the bill, which is shown above. Both texts
 * ignore the system's text size, because a card has no room for larger ones.
 */
export function SoldOutBadge({ count }: { count: number }) {
  const { t } = useLang();
  return (
    <View style={styles.countAndBadge}>
      {count > 0 ? (
        <AppText
          weight="bold"
          size={22}
          allowFontScaling={false}
          color={colors.navy}
          style={styles.countAbove}
        >
          {count}
        </AppText>
      ) : null}
      <View style={styles.badge}>
        <AppText
          weight="bold"
          size={12}
          allowFontScaling={false}
          color={colors.red}
          style={styles.badgeText}
        >
          {t("menu.soldOut").replace(" ", "\n")}
        </AppText>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  cell: { flex: 1, height: CARD_ROW_HEIGHT },
  card: {
    flexDirection: "row",
    alignItems: "flex-start",
    gap: 8,
    height: CARD_HEIGHT,
    paddingTop: 11,
    paddingLeft: 14,
    paddingRight: 7,
    borderRadius: radius.lg,
    borderWidth: 1,
    borderColor: colors.line,
    backgroundColor: colors.card,
  },
  soldOut: { borderColor: "#E9A3A5", backgroundColor: colors.bg },
  // The border is thicker here, so the padding is smaller. This keeps the text in its place.
  inCart: {
    borderWidth: 2,
    paddingTop: 10,
    paddingLeft: 13,
    paddingRight: 6,
    borderColor: colors.navy,
  },
  changed: { backgroundColor: colors.paleBlue },
  words: { flex: 1 },
  name: { lineHeight: 20 },
  ring: {
    alignItems: "center",
    justifyContent: "center",
    width: 56,
    height: 56,
    borderRadius: 28,
    backgroundColor: colors.bg,
  },
  count: {
    alignItems: "center",
    justifyContent: "center",
    width: 44,
    height: 44,
    borderRadius: 22,
    backgroundColor: colors.card,
  },
  counted: { backgroundColor: colors.navy },
  countAndBadge: { alignItems: "center", justifyContent: "center", width: 56, minHeight: 56 },
  countAbove: { lineHeight: 24 },
  badge: {
    paddingVertical: 3,
    paddingHorizontal: 7,
    borderRadius: radius.xs,
    borderWidth: 1,
    borderColor: colors.red,
    backgroundColor: colors.card,
  },
  badgeText: { lineHeight: 15, textAlign: "center" },
});
