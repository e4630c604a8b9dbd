import { useCallback } from "react";
import { StyleSheet } from "react-native";
import type { Bill } from "../../shop/orders/bill";
import { countDish } from "../../shop/orders/lines";
import { countSold } from "../../shop/orders/nextOrder";
import { AppInput, type InputProps } from "../../ui/Input";
import { colors } from "../../ui/theme";
import { useFreshData } from "../../ui/useFreshData";

type NoteFieldProps = InputProps & { bill: Bill; dishId: string };

/** What the kitchen is told of a dish. It can't be changed any more where the kitchen wouldn't hear of it. */
export function NoteField({ bill, dishId, ...field }: NoteFieldProps) {
  const { salesNum, lines } = bill;
  const read = useCallback(() => countSold(salesNum, dishId), [salesNum, dishId]);
  const sold = useFreshData(read).data ?? 0;
  // What was ordered since is still to be made.
  const isFixed = sold > 0 && countDish(lines, dishId) <= sold;
  return (
    <AppInput
      {...field}
      editable={!isFixed}
      aria-disabled={isFixed}
      style={isFixed && styles.fixed}
      boxStyle={[styles.field, isFixed && styles.fixedBox]}
    />
  );
}

const styles = StyleSheet.create({
  field: { height: 48, paddingHorizontal: 14 },
  fixed: { color: colors.muted },
  fixedBox: { borderColor: colors.line, backgroundColor: colors.bg },
});
