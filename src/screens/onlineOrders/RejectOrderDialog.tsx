import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { Dialog } from "../../ui/Dialog";
import { AppInput } from "../../ui/Input";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

type RejectOrderDialogProps = {
  code: string;
  onClose: () => void;
  onReject: (reason: string) => void;
};

/** Asks the cashier for the reason before an order is rejected. The reason can't be empty. */
export function RejectOrderDialog({ code, onClose, onReject }: RejectOrderDialogProps) {
  const { t } = useLang();
  const [reason, setReason] = useState("");
  const half = { fullWidth: false, style: styles.half } as const;
  return (
    <Dialog
      title={t("qel_reject_title")}
      onClose={onClose}
      foot={
        <View style={styles.row}>
          <AppButton {...half} variant="secondary" title={t("c_close")} onPress={onClose} />
          <AppButton
            {...half}
            variant="end"
            disabled={reason.trim() === ""}
            title={t("qel_reject")}
            onPress={() => onReject(reason.trim())}
          />
        </View>
      }
    >
      <View style={styles.content}>
        <AppText size={15} color={colors.muted}>
          {code}
        </AppText>
        <AppInput
          autoFocus
          multiline
          accessibilityLabel={t("qel_reject_title")}
          placeholder={t("qel_reject_ph")}
          value={reason}
          onChangeText={setReason}
          boxStyle={styles.box}
          style={styles.field}
        />
      </View>
    </Dialog>
  );
}

const styles = StyleSheet.create({
  content: { gap: 12, marginTop: 6 },
  box: { height: 96 },
  field: { paddingVertical: 10, textAlignVertical: "top" },
  row: { flexDirection: "row", gap: 8 },
  half: { flex: 1, height: 56 },
});
