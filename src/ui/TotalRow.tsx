import type { ReactNode } from "react";
import { type Insets, StyleSheet, TouchableOpacity, View } from "react-native";
import { AppText } from "./AppText";
import { X } from "./icons";
import { MoneyText } from "./Money";
import { colors, rp } from "./theme";

type TotalRowProps = {
  label: string;
  /** A number is shown as money, a text as it is. */
  amount: number | string;
  strong?: boolean;
  /** For a deduction: shows the amount in red, but adds no minus sign. */
  isLess?: boolean;
  /**
   * Whether this amount is already included in an amount above, for example in the total. Then the
   * row is indented and grey.
   */
  isPart?: boolean;
  size?: number;
  /** Shown after the label. */
  link?: ReactNode;
  /**
   * Removes what the row shows, for example a voucher. The user can press the whole amount, and
   * some space around it. `hitSlop` limits that space at sides where another button is near.
   */
  onRemove?: { label: string; press: () => void; hitSlop?: Insets };
};

/** Makes the area that can be pressed as large as that of a button. */
const HIT_SLOP: Insets = { top: 12, bottom: 12, left: 12, right: 12 };

/**
 * Matches a negative amount. It isn't wrapped, because its minus sign would be left on a line of
 * its own.
 */
const NEGATIVE_AMOUNT = /^-\S* ?[\d.,]+$/;

/** A row with a label at the left and an amount at the right. */
export function TotalRow(props: TotalRowProps) {
  const { label, amount, strong, isLess, isPart, size = 15, link, onRemove } = props;
  const amountText = (
    <MoneyText
      text={typeof amount === "number" ? rp(amount) : amount}
      weight={strong ? "bold" : isPart ? "medium" : "semibold"}
      size={size}
      color={isLess ? colors.red : isPart ? colors.muted : colors.text}
      style={
        typeof amount === "number" || NEGATIVE_AMOUNT.test(amount) ? styles.whole : styles.label
      }
    />
  );
  return (
    <View style={[styles.row, onRemove && styles.level, isPart && styles.part]}>
      <AppText
        weight={strong ? "bold" : "regular"}
        size={size}
        color={strong ? colors.text : colors.muted}
        style={styles.label}
      >
        {label}
      </AppText>
      {link ? <View style={styles.link}>{link}</View> : null}
      {onRemove ? (
        <TouchableOpacity
          accessibilityRole="button"
          accessibilityLabel={onRemove.label}
          hitSlop={{ ...HIT_SLOP, ...onRemove.hitSlop }}
          onPress={onRemove.press}
          style={styles.removable}
        >
          <View style={styles.cross}>
            <X size={18} color={colors.red} />
          </View>
          {amountText}
        </TouchableOpacity>
      ) : (
        amountText
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: "row",
    justifyContent: "space-between",
    alignItems: "baseline",
    gap: 16,
    minHeight: 20,
  },
  level: { alignItems: "center" },
  part: { paddingLeft: 12 },
  label: { flexShrink: 1 },
  whole: { flexShrink: 0 },
  link: { flex: 1, marginLeft: -8 },
  removable: { flexDirection: "row", alignItems: "center", gap: 10 },
  // The cross comes before the amount, so that the amount stays aligned with those of other rows.
  // The negative margin keeps it from making the row higher.
  cross: {
    alignItems: "center",
    justifyContent: "center",
    width: 28,
    height: 28,
    marginVertical: -4,
    borderRadius: 14,
    backgroundColor: colors.paleRed,
  },
});
