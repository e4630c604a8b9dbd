import { StyleSheet, View } from "react-native";
import { AppButton } from "../../ui/Button";
import { Dialog } from "../../ui/Dialog";
import { TotalRow } from "../../ui/TotalRow";
import { numGrouping } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

type ConfirmCloseProps = {
  expected: number;
  counted: number;
  onCancel: () => void;
  onContinue: () => void;
};

/** Both sums once more, before the shift ends for good. */
export function ConfirmClose({ expected, counted, onCancel, onContinue }: ConfirmCloseProps) {
  const { t, lang } = useLang();
  const difference = counted - expected;
  const sign = difference < 0 ? "-" : "+";
  return (
    <Dialog title={lang === "id" ? "Akhiri Shift?" : "End Shift?"} onClose={onCancel}>
      <View style={styles.rows}>
        <TotalRow size={16} label="Kas seharusnya" amount={expected} />
        <TotalRow size={16} label="Kas fisik" amount={counted} />
        <TotalRow
          strong
          size={16}
          label="Selisih"
          amount={sign + numGrouping(Math.abs(difference))}
        />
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
          title={lang === "id" ? "Lanjut" : "Continue"}
          onPress={onContinue}
          style={styles.button}
        />
      </View>
    </Dialog>
  );
}

const styles = StyleSheet.create({
  rows: { gap: 10, marginTop: 16 },
  buttons: { flexDirection: "row", gap: 8, marginTop: 20 },
  button: { flex: 1 },
});
