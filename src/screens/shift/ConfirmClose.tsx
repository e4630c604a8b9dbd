import { StyleSheet, View } from "react-native";
import { AppButton } from "../../ui/Button";
import { Dialog } from "../../ui/Dialog";
import { useLang } from "../../ui/useLang";
import { CountRows } from "./CountRows";

type ConfirmCloseProps = {
  expected: number;
  counted: number;
  onCancel: () => void;
  onContinue: () => void;
};

/** Both sums once more, before the shift ends for good. */
export function ConfirmClose({ expected, counted, onCancel, onContinue }: ConfirmCloseProps) {
  const { t } = useLang();
  return (
    <Dialog title={t("end_confirm_title")} onClose={onCancel}>
      <View style={styles.rows}>
        <CountRows expected={expected} counted={counted} />
      </View>
      <View style={styles.buttons}>
        <AppButton
          variant="secondary"
          fullWidth={false}
          title={t("cm_cancel")}
          onPress={onCancel}
          style={styles.button}
        />
        <AppButton
          fullWidth={false}
          title={t("end_confirm_go")}
          onPress={onContinue}
          style={styles.button}
        />
      </View>
    </Dialog>
  );
}

const styles = StyleSheet.create({
  rows: { marginTop: 16 },
  buttons: { flexDirection: "row", gap: 8, marginTop: 20 },
  button: { flex: 1 },
});
