import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { tCur } from "../../base/i18n/lookup";
import { formatTypedAmount, readTypedAmount } from "../../base/money/typedAmount";
import type { Bill } from "../../shop/orders/bill";
import type { LineEdit } from "../../shop/orders/lines";
import type { CartLine } from "../../shop/sales/cartLine";
import { AppInput } from "../../ui/Input";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { DishNoteField } from "./DishNoteField";
import { LineEditorButtons } from "./LineEditorButtons";
import type { AmountDraft } from "./useLineEditor";

type PriceEditorProps = {
  bill: Bill;
  line: CartLine;
  draft: AmountDraft;
  onEdit: (edit: LineEdit) => void;
  onVoid: () => void;
  onSaved: () => void;
};

/** Edits the price and the kitchen note of one line, and voids the line. */
export function PriceEditor({ bill, line, draft, onEdit, onVoid, onSaved }: PriceEditorProps) {
  const { t } = useLang();
  const [price, setPrice] = useState(draft.typed ?? String(line.basePrice));
  const [note, setNote] = useState(line.note ?? "");
  const changePrice = (text: string) => {
    draft.typed = text;
    setPrice(text);
  };
  // Each change of the note goes onto the bill immediately. The price only does when the cashier
  // presses Save.
  const changeNote = (text: string) => {
    setNote(text);
    onEdit({ note: text.trim() });
  };
  const saveEditor = () => {
    if (draft.typed !== null) onEdit({ basePrice: readTypedAmount(price) });
    onSaved();
  };
  return (
    <View style={styles.editor}>
      <AppInput
        label={tCur("unitPriceRp")}
        placeholder="0"
        inputMode="decimal"
        value={formatTypedAmount(price)}
        onChangeText={changePrice}
        onSubmitEditing={saveEditor}
        boxStyle={styles.field}
      />
      <DishNoteField
        bill={bill}
        dishId={line.id}
        label={t("itemNotes")}
        placeholder={t("cartNotePh")}
        value={note}
        onChangeText={changeNote}
        onSubmitEditing={saveEditor}
      />
      <View style={styles.buttons}>
        <LineEditorButtons voidTitle={t("hist_st_void")} onVoid={onVoid} onSave={saveEditor} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  editor: { gap: 12, padding: 12, backgroundColor: colors.bg },
  field: { height: 48, paddingHorizontal: 14 },
  buttons: { flexDirection: "row", gap: 8 },
});
