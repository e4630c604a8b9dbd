import type { ReactNode } from "react";
import { StyleSheet, TouchableOpacity, View } from "react-native";
import { AppText } from "./AppText";
import { X } from "./icons";
import { MoneyText } from "./Money";
import { colors, rp } from "./theme";

type TotalRowProps = {
  label: string;
  /** A text stands as it is. */
  amount: number | string;
  strong?: boolean;
  /** Money that is taken away. */
  isLess?: boolean;
  size?: number;
  /** Stands behind the name. */
  link?: ReactNode;
  /** Takes away what the row is about. The whole amount can be pressed. */
  onRemove?: { label: string; press: () => void };
};

/** A name at the left and its figure at the right. */
export function TotalRow(props: TotalRowProps) {
  const { label, amount, strong, isLess, size = 15, link, onRemove } = props;
  const figure = (
    <MoneyText
      text={typeof amount === "number" ? rp(amount) : amount}
      weight={strong ? "bold" : "semibold"}
      size={size}
      color={isLess ? colors.red : colors.text}
    />
  );
  return (
    <View style={styles.row}>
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
          hitSlop={12}
          onPress={onRemove.press}
          style={styles.removable}
        >
          {figure}
          <View style={styles.cross}>
            <X size={14} color={colors.red} />
          </View>
        </TouchableOpacity>
      ) : (
        figure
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
  label: { flexShrink: 1 },
  link: { flex: 1, marginLeft: -8 },
  removable: { flexDirection: "row", alignItems: "center" },
  // In the margin, so that the figures stay in line.
  cross: { position: "absolute", right: -17 },
});
