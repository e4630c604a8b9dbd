import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { tCur } from "../../base/i18n/lookup";
import { readTypedAmount, showTypedAmount } from "../../base/money/typedAmount";
import { AppButton } from "../../ui/Button";
import { Dialog } from "../../ui/Dialog";
import { AppInput } from "../../ui/Input";
import { rp } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

type OngkirDialogProps = {
  /** The delivery fee as it is. */
  ongkir: number;
  onSave: (ongkir: number) => void;
  onClose: () => void;
};

export function OngkirDialog({ ongkir, onSave, onClose }: OngkirDialogProps) {
  const { t } = useLang();
  const [typed, setTyped] = useState(ongkir > 0 ? String(ongkir) : "");
  const save = () => {
    onSave(readTypedAmount(typed));
    onClose();
  };
  return (
    <Dialog title={t("ongkirTitle")} maxWidth={400} onClose={onClose}>
      <View style={styles.content}>
        <AppInput
          autoFocus
          label={tCur("ongkirNominal")}
          placeholder={rp(0)}
          inputMode="decimal"
          value={showTypedAmount(typed)}
          onChangeText={setTyped}
          onSubmitEditing={save}
        />
        <View style={styles.buttons}>
          <AppButton
            variant="secondary"
            fullWidth={false}
            title={t("cancel")}
            onPress={onClose}
            style={styles.button}
          />
          <AppButton fullWidth={false} title={t("save")} onPress={save} style={styles.button} />
        </View>
      </View>
    </Dialog>
  );
}

const styles = StyleSheet.create({
  content: { gap: 16, marginTop: 16 },
  buttons: { flexDirection: "row", gap: 8 },
  button: { flex: 1 },
});
