import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import type { KitchenItem } from "../../shop/kitchen/ticket";
import { AppText } from "../../ui/AppText";
import { colors, radius } from "../../ui/theme";

type TicketDishProps = {
  item: KitchenItem;
  size: number;
  isServed?: boolean;
  /** Shown before the note. */
  noteLabel?: string;
  /** Shown at the end of the line. */
  right?: ReactNode;
};

/** A dish on a kitchen ticket with its quantity, and the guest's note below it. */
export function TicketDish({ item, size, isServed, noteLabel, right }: TicketDishProps) {
  const { name, qty, note } = item;
  const lineHeight = size * 1.2;
  const ink = isServed ? colors.muted : colors.text;
  return (
    <View style={styles.dish}>
      <AppText
        weight="bold"
        size={size}
        color={isServed ? colors.muted : colors.navy}
        style={{ minWidth: size * 1.65, paddingRight: size * 0.3, lineHeight }}
      >
        {`${qty}x`}
      </AppText>
      <View style={styles.words}>
        <AppText weight="semibold" size={size} color={ink} style={{ lineHeight }}>
          {name}
        </AppText>
        {note ? (
          <View style={[styles.note, !isServed && styles.open]}>
            <AppText size={size * 0.94} color={ink} style={{ lineHeight: size * 1.13 }}>
              {noteLabel ? `${noteLabel}: ${note}` : note}
            </AppText>
          </View>
        ) : null}
      </View>
      {right}
    </View>
  );
}

const styles = StyleSheet.create({
  dish: { flexDirection: "row" },
  words: { flex: 1, alignItems: "flex-start" },
  // The note's background is wider than its text. The margin aligns the text with the dish's name.
  note: { marginLeft: -6, paddingHorizontal: 6, borderRadius: radius.xs },
  open: { backgroundColor: colors.paleAmber },
});
