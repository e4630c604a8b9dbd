import { StyleSheet, View } from "react-native";
import { withLines } from "../../shop/orders/bill";
import {
  changeQtyByOne,
  editLine,
  findActiveLine,
  lineKeys,
  removeLine,
} from "../../shop/orders/lines";
import { getOpenBill } from "../../shop/orders/openBill";
import { colors } from "../../ui/theme";
import { OrderLineRow } from "./OrderLineRow";
import { PriceEditor } from "./PriceEditor";
import { useDishRemoval } from "./useDishRemoval";
import { useLineEditor } from "./useLineEditor";
import type { OpenOrderState } from "./useOpenOrder";
import { useSoldOut } from "./useSoldOut";
import { useTapGuardAfterRemoval } from "./useTapGuardAfterRemoval";

/**
 * Returns the order's lines with their editors, voided lines included, and the `dialog` that asks
 * for approvals. Typed text survives a rotation of the tablet.
 */
export function useOrderLines({ bill, change }: Pick<OpenOrderState, "bill" | "change">) {
  const keys = lineKeys(bill.lines);
  const { editing, draft, toggle, close } = useLineEditor("", (key) => {
    const line = findActiveLine(bill.lines, key);
    return line ? { name: line.name, amount: line.basePrice } : undefined;
  });
  const { takeOff, requestVoid, dialog } = useDishRemoval(
    bill.salesNum,
    () => getOpenBill() ?? bill,
    change,
  );
  const soldOut = useSoldOut();
  useTapGuardAfterRemoval(bill.lines);
  const lines = (
    <>
      {bill.lines.map((line, index) => {
        const key = keys[index] ?? "";
        const isEditing = key === editing;
        return (
          <View key={key} style={styles.line}>
            <OrderLineRow
              line={line}
              number={index + 1}
              isEditing={isEditing}
              isSoldOut={soldOut.has(line.id)}
              onStep={(by) => {
                if (by < 0) takeOff((current) => changeQtyByOne(current, key, by));
                else
                  change((current) => withLines(current, changeQtyByOne(current.lines, key, by)));
              }}
              onRemove={() => takeOff((current) => removeLine(current, key))}
              onEdit={() => toggle(key)}
              onRestore={() => requestVoid(key, false)}
            />
            {isEditing ? (
              <PriceEditor
                bill={bill}
                line={line}
                draft={draft}
                onVoid={() => requestVoid(key, true)}
                onEdit={(edit) =>
                  change((current) => withLines(current, editLine(current.lines, key, edit)))
                }
                onSaved={close}
              />
            ) : null}
          </View>
        );
      })}
    </>
  );
  return { lines, dialog };
}

const styles = StyleSheet.create({
  line: { borderBottomWidth: 1, borderColor: colors.line, backgroundColor: colors.card },
});
