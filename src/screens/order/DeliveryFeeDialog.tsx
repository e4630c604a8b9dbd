import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { tCur } from "../../base/i18n/lookup";
import { formatTypedAmount, readTypedAmount } from "../../base/money/typedAmount";
import { Dialog } from "../../ui/Dialog";
import { DialogButtons } from "../../ui/DialogButtons";
import { AppInput } from "../../ui/Input";
import { rp } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

type DeliveryFeeDialogProps = {
  /** The present delivery fee. */
  ongkir: number;
  onSave: (ongkir: number) => void;
  onClose: () => void;
};

export function DeliveryFeeDialog({ ongkir, onSave, onClose }: DeliveryFeeDialogProps) {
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
          value={formatTypedAmount(typed)}
          onChangeText={setTyped}
          onSubmitEditing={save}
        />
        <DialogButtons
          back={{ title: t("cancel"), onPress: onClose }}
          next={{ title: t("save"), onPress: save }}
        />
      </View>
    </Dialog>
  );
}

const styles = StyleSheet.create({
  content: { gap: 16, marginTop: 16 },
});
