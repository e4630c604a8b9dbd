import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { tCur } from "../../base/i18n/lookup";
import { readTypedAmount, showTypedAmount } from "../../base/money/typedAmount";
import { withLines } from "../../shop/orders/bill";
import { editDish, findDish } from "../../shop/orders/lines";
import type { OpenBill } from "../../shop/orders/openBill";
import { unitPrice } from "../../shop/sales/cartLine";
import { ErrorRow } from "../../ui/ErrorRow";
import { AppInput } from "../../ui/Input";
import { colors, rp } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { EditorButtons } from "../order/EditorButtons";

type ItemEditorProps = {
  open: OpenBill;
  /** Of the dish, whose lines it changes. */
  id: string;
  onVoid: () => void;
  onClose: () => void;
};

/** Note, discount and void of a dish in the cart. */
export function ItemEditor({ open, id, onVoid, onClose }: ItemEditorProps) {
  const { t } = useLang();
  const [before] = useState(() => findDish(open.get().lines, id));
  const [note, setNote] = useState(before?.note ?? "");
  const [discount, setDiscount] = useState(before?.discount ? String(before.discount) : "");
  const [error, setError] = useState("");

  // The kitchen gets what stands there, whichever button the cashier presses next.
  const changeNote = (text: string) => {
    setNote(text);
    open.change((bill) => withLines(bill, editDish(bill.lines, id, { note: text.trim() })));
  };
  const saveEditor = () => {
    if (discount.includes("-")) return setError(t("disc_neg"));
    const amount = readTypedAmount(discount);
    const line = findDish(open.get().lines, id);
    const limit = line && !line.voided ? unitPrice(line) * line.qty : 0;
    if (amount > limit) return setError(t("disc_over_line"));
    open.change((bill) => withLines(bill, editDish(bill.lines, id, { discount: amount })));
    onClose();
  };

  return (
    <View style={styles.editor}>
      <AppInput
        label={t("noteKitchen")}
        placeholder={t("notePh")}
        value={note}
        onChangeText={changeNote}
        onSubmitEditing={saveEditor}
        boxStyle={styles.field}
      />
      <View style={styles.row}>
        <View style={styles.discount}>
          <AppInput
            label={tCur("discItemRp")}
            placeholder={rp(0)}
            inputMode="decimal"
            value={discount.includes("-") ? discount : showTypedAmount(discount)}
            onChangeText={setDiscount}
            onSubmitEditing={saveEditor}
            boxStyle={styles.field}
          />
        </View>
        <EditorButtons voidTitle={t("voidItem")} onVoid={onVoid} onSave={saveEditor} />
      </View>
      {error ? <ErrorRow text={error} /> : null}
    </View>
  );
}

const styles = StyleSheet.create({
  editor: { gap: 12, padding: 16, backgroundColor: colors.bg },
  row: { flexDirection: "row", alignItems: "flex-end", gap: 8 },
  discount: { flex: 1.4 },
  field: { height: 48, paddingHorizontal: 14 },
});
