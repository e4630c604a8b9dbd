import { StyleSheet, View } from "react-native";
import { Dialog } from "../../ui/Dialog";
import { DialogButtons } from "../../ui/DialogButtons";
import { useLang } from "../../ui/useLang";
import { DrawerCountRows } from "./DrawerCountRows";

type ConfirmShiftCloseDialogProps = {
  expected: number;
  counted: number;
  onCancel: () => void;
  onContinue: () => void;
};

/** Shows the expected and the counted cash once more, before the shift is closed. */
export function ConfirmShiftCloseDialog({
  expected,
  counted,
  onCancel,
  onContinue,
}: ConfirmShiftCloseDialogProps) {
  const { t } = useLang();
  return (
    <Dialog title={t("end_confirm_title")} onClose={onCancel}>
      <View style={styles.rows}>
        <DrawerCountRows lang="id" expected={expected} counted={counted} />
      </View>
      <DialogButtons
        back={{ title: t("cm_cancel"), onPress: onCancel }}
        next={{ title: t("end_confirm_go"), onPress: onContinue }}
        style={styles.buttons}
      />
    </Dialog>
  );
}

const styles = StyleSheet.create({
  rows: { marginTop: 16 },
  buttons: { marginTop: 20 },
});
