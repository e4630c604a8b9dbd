import { useCallback } from "react";
import { StyleSheet } from "react-native";
import type { Bill } from "../../shop/orders/bill";
import { canBeNoted } from "../../shop/orders/divideByPaid";
import { AppInput, type InputProps } from "../../ui/Input";
import { colors } from "../../ui/theme";
import { useFreshData } from "../../ui/useFreshData";

type NoteFieldProps = InputProps & { bill: Bill; dishId: string };

/** What the kitchen is told of a dish. It can't be changed any more where the kitchen wouldn't hear of it. */
export function NoteField({ bill, dishId, ...field }: NoteFieldProps) {
  const read = useCallback(() => canBeNoted(bill, dishId), [bill, dishId]);
  const isFixed = useFreshData(read).data === false;
  return (
    <AppInput
      {...field}
      editable={!isFixed}
      aria-disabled={isFixed}
      style={isFixed && styles.fixed}
      boxStyle={styles.field}
    />
  );
}

const styles = StyleSheet.create({
  field: { height: 48, paddingHorizontal: 14 },
  fixed: { color: colors.muted },
});
