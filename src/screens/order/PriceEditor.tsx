import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { tCur } from "../../base/i18n/lookup";
import { readTypedAmount, showTypedAmount } from "../../base/money/typedAmount";
import type { CartLine } from "../../shop/sales/cartLine";
import { AppInput } from "../../ui/Input";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { EditorButtons } from "./EditorButtons";

type PriceEditorProps = {
  line: CartLine;
  onSave: (basePrice: number) => void;
  onNote: (note: string) => void;
  onVoid: () => void;
};

/** Price and note of one line, before the bill is paid. */
export function PriceEditor({ line, onSave, onNote, onVoid }: PriceEditorProps) {
  const { t } = useLang();
  const [price, setPrice] = useState(String(line.basePrice));
  const [note, setNote] = useState(line.note ?? "");
  const saveEditor = () => onSave(readTypedAmount(price));
  // The kitchen gets what stands there, whichever button is pressed next.
  const changeNote = (text: string) => {
    setNote(text);
    onNote(text.trim());
  };
  return (
    <View style={styles.editor}>
      <AppInput
        label={tCur("unitPriceRp")}
        placeholder="0"
        inputMode="decimal"
        value={showTypedAmount(price)}
        onChangeText={setPrice}
        onSubmitEditing={saveEditor}
        boxStyle={styles.field}
      />
      <AppInput
        label={t("itemNotes")}
        placeholder={t("cartNotePh")}
        value={note}
        onChangeText={changeNote}
        onSubmitEditing={saveEditor}
        boxStyle={styles.field}
      />
      <View style={styles.buttons}>
        <EditorButtons voidTitle={t("hist_st_void")} onVoid={onVoid} onSave={saveEditor} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  editor: { gap: 12, padding: 12, backgroundColor: colors.bg },
  field: { height: 48, paddingHorizontal: 14 },
  buttons: { flexDirection: "row", gap: 8 },
});
