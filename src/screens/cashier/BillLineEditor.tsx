import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { tCur } from "../../base/i18n/lookup";
import { formatTypedAmount, readTypedAmount } from "../../base/money/typedAmount";
import { withLines } from "../../shop/orders/bill";
import type { OpenBillStore } from "../../shop/orders/createOpenBillStore";
import { editLine, findActiveLine, type LineEdit } from "../../shop/orders/lines";
import { unitPrice } from "../../shop/sales/cartLine";
import { ErrorRow } from "../../ui/ErrorRow";
import { AppInput } from "../../ui/Input";
import { colors, rp } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { DishNoteField } from "../order/DishNoteField";
import { LineEditorButtons } from "../order/LineEditorButtons";
import type { AmountDraft } from "../order/useLineEditor";
import { selectWholeBill, useOpenBillPart } from "../order/useOpenBillPart";

type BillLineEditorProps = {
  open: OpenBillStore;
  lineKey: string;
  draft: AmountDraft;
  onVoid: () => void;
  onSaved: () => void;
};

/** Edits the note and discount of a line on the bill, and voids the line. */
export function BillLineEditor({ open, lineKey, draft, onVoid, onSaved }: BillLineEditorProps) {
  const { t } = useLang();
  const [initialLine] = useState(() => findActiveLine(open.get().lines, lineKey));
  const [note, setNote] = useState(initialLine?.note ?? "");
  const initialDiscount = initialLine?.discount ? String(initialLine.discount) : "";
  const [discount, setDiscount] = useState(draft.typed ?? initialDiscount);
  const [error, setError] = useState("");
  const bill = useOpenBillPart(open, selectWholeBill);

  const edit = (change: LineEdit) =>
    open.change((bill) => withLines(bill, editLine(bill.lines, lineKey, change)));
  // Each change of the note goes onto the bill immediately. So the note isn't lost if the cashier
  // closes the editor without Save.
  const changeNote = (text: string) => {
    setNote(text);
    edit({ note: text.trim() });
  };
  const changeDiscount = (text: string) => {
    draft.typed = text;
    setDiscount(text);
    setError("");
  };
  const saveEditor = () => {
    if (draft.typed === null) return onSaved();
    const amount = readTypedAmount(discount);
    const line = findActiveLine(open.get().lines, lineKey);
    const limit = line ? unitPrice(line) * line.qty : 0;
    const refusal = discount.includes("-") ? "disc_neg" : amount > limit ? "disc_over_line" : null;
    if (refusal) return setError(t(refusal));
    edit({ discount: amount });
    onSaved();
  };

  return (
    <View style={styles.editor}>
      <DishNoteField
        bill={bill}
        dishId={initialLine?.id ?? ""}
        label={t("noteKitchen")}
        placeholder={t("notePh")}
        value={note}
        onChangeText={changeNote}
        onSubmitEditing={saveEditor}
      />
      <View style={styles.row}>
        <View style={styles.discount}>
          <AppInput
            label={tCur("discItemRp")}
            placeholder={rp(0)}
            inputMode="decimal"
            value={discount.includes("-") ? discount : formatTypedAmount(discount)}
            onChangeText={changeDiscount}
            onSubmitEditing={saveEditor}
            boxStyle={styles.field}
          />
        </View>
        <LineEditorButtons voidTitle={t("voidItem")} onVoid={onVoid} onSave={saveEditor} />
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
