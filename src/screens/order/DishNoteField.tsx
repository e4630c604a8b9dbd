import { useCallback } from "react";
import { StyleSheet } from "react-native";
import type { Bill } from "../../shop/orders/bill";
import { countSoldPieces } from "../../shop/orders/followUpOrder";
import { countDish } from "../../shop/orders/lines";
import { AppInput, type InputProps } from "../../ui/Input";
import { colors } from "../../ui/theme";
import { useFreshData } from "../../ui/useFreshData";

type DishNoteFieldProps = InputProps & { bill: Bill; dishId: string };

/**
 * The field for a dish's kitchen note. It is locked if all pieces of the dish were on the order at
 * its first payment, because the kitchen wouldn't get the change.
 */
export function DishNoteField({ bill, dishId, ...field }: DishNoteFieldProps) {
  const { salesNum, lines } = bill;
  const read = useCallback(() => countSoldPieces(salesNum, dishId), [salesNum, dishId]);
  const soldCount = useFreshData(read).data ?? 0;
  // Pieces that were ordered after the first payment aren't in the kitchen yet. As long as there
  // are any, the note can still change.
  const isLocked = soldCount > 0 && countDish(lines, dishId) <= soldCount;
  return (
    <AppInput
      {...field}
      editable={!isLocked}
      aria-disabled={isLocked}
      style={isLocked && styles.fixed}
      boxStyle={[styles.field, isLocked && styles.fixedBox]}
    />
  );
}

const styles = StyleSheet.create({
  field: { height: 48, paddingHorizontal: 14 },
  fixed: { color: colors.muted },
  fixedBox: { borderColor: colors.line, backgroundColor: colors.bg },
});
