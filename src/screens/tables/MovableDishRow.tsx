/*
 * Draws one dish with a checkbox area and, while it is chosen, a stepper. The row keeps no state:
 * the parent passes in `chosen`, and a tap reports the new count through `onChange`, so nothing
 * changes on screen until the parent stores it. The checkbox switches between 0 and the full
 * `qty`, whereas the stepper stays between 1 and `qty`; only the checkbox can drop the dish from
 * the choice.
 */
import { StyleSheet, TouchableOpacity, View } from "react-native";
import type { MovableDish } from "../../shop/moves/dishRows";
import { unitPrice } from "../../shop/sales/cartLine";
import { AppText } from "../../ui/AppText";
import { Check } from "../../ui/icons";
import { joinTexts } from "../../ui/joinTexts";
import { Money } from "../../ui/Money";
import { QuantityStepper } from "../../ui/QuantityStepper";
import { colors, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

type MovableDishRowProps = {
  row: MovableDish;
  /** How many pieces of the dish are moved; 0 if it isn't chosen. */
  chosen: number;
  /**
   * Receives the new count itself, not the difference: with 3 of 5 chosen, one step less reports
   * 2.
   */
  onChange: (qty: number) => void;
};

/**
 * A dish that can be moved to another table. A tap chooses all of its pieces; with the stepper, the
 * cashier takes fewer.
 */
export function MovableDishRow({ row: { line, qty }, chosen, onChange }: MovableDishRowProps) {
  const { t } = useLang();
  const wide = useIsWide();
  const { name, note, modifiers = [] } = line;
  const isChosen = chosen > 0;
  // The note gets its label only if there is one, so that no bare label is shown. Each modifier is
  // marked with a plus sign, such as "+Keju".
  const details = joinTexts(
    [note && `${t("kit_note")}: ${note}`, ...modifiers.map((extra) => `+${extra.name}`)],
    ", ",
  );
  // The price covers the whole row, however many pieces are chosen: 3 pieces at 15000 show 45000
  // even if only 2 are moved. The same element goes into its own column in wide windows and under
  // the name in narrow ones.
  const price = <Money amount={unitPrice(line) * qty} weight="semibold" size={wide ? 16 : 15} />;
  return (
    <View style={[styles.row, isChosen && styles.chosen]}>
      <TouchableOpacity
        accessibilityRole="checkbox"
        aria-checked={isChosen}
        activeOpacity={0.7}
        onPress={() => onChange(isChosen ? 0 : qty)}
        style={styles.dish}
      >
        <View style={[styles.box, isChosen && styles.ticked]}>
          {isChosen ? <Check size={18} color={colors.white} /> : null}
        </View>
        <View style={styles.words}>
          <AppText weight="semibold" size={wide ? 17 : 16} style={styles.name}>
            {`${qty}x ${name || "-"}`}
          </AppText>
          {details ? <AppText color={colors.muted}>{details}</AppText> : null}
          {wide ? null : price}
        </View>
      </TouchableOpacity>
      {isChosen ? (
        <QuantityStepper
          large
          isOnColour
          label={name}
          quantity={chosen}
          lessDisabled={chosen <= 1}
          onLess={() => onChange(Math.max(1, chosen - 1))}
          onMore={() => onChange(Math.min(qty, chosen + 1))}
        />
      ) : null}
      {wide ? <View style={styles.price}>{price}</View> : null}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: "row", alignItems: "center", minHeight: 72, paddingHorizontal: 16 },
  chosen: { backgroundColor: colors.paleBlue },
  dish: {
    flex: 1,
    flexDirection: "row",
    alignItems: "center",
    gap: 14,
    minHeight: 72,
    paddingVertical: 8,
  },
  box: {
    alignItems: "center",
    justifyContent: "center",
    width: 28,
    height: 28,
    borderRadius: 14,
    borderWidth: 2,
    borderColor: colors.faint,
  },
  ticked: { borderColor: colors.navy, backgroundColor: colors.navy },
  words: { flex: 1, gap: 2 },
  name: { lineHeight: 21 },
  price: { minWidth: 118, alignItems: "flex-end" },
});
