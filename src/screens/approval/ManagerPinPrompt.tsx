import { useEffect, useState } from "react";
import { StyleSheet } from "react-native";
import { MIN_PIN_DIGITS } from "../../staff/pins/digits";
import { AppText } from "../../ui/AppText";
import { Dialog } from "../../ui/Dialog";
import { DialogButtons } from "../../ui/DialogButtons";
import { ErrorRow } from "../../ui/ErrorRow";
import { MoneyText } from "../../ui/Money";
import { PinInput } from "../../ui/PinInput";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

type ManagerPinPromptProps = {
  visible: boolean;
  /** Says what the PIN is for, if the screen behind the dialog doesn't. */
  subject?: string;
  /** Whether the PIN is being checked. */
  busy?: boolean;
  /** Why the last PIN was refused. */
  error?: string;
  onSubmit: (pin: string) => void;
  onCancel: () => void;
};

/**
 * Asks for a manager's PIN, which the backend requires for some actions. The PIN is only sent to
 * the backend; this device doesn't check it.
 */
export function ManagerPinPrompt({ visible, ...props }: ManagerPinPromptProps) {
  return visible ? <PinForm {...props} /> : null;
}

const MAX_DIGITS = 8;

function PinForm({
  subject,
  busy = false,
  error = "",
  onSubmit,
  onCancel,
}: Omit<ManagerPinPromptProps, "visible">) {
  const { t } = useLang();
  const [pin, setPin] = useState("");
  useEffect(() => {
    if (error) setPin("");
  }, [error]);
  const canApprove = !busy && pin.length >= MIN_PIN_DIGITS;
  const submit = () => {
    if (canApprove) onSubmit(pin);
  };
  return (
    <Dialog
      title={t("mgr_pin_title")}
      onClose={busy ? undefined : onCancel}
      foot={
        <>
          {error ? <ErrorRow text={error} /> : null}
          <DialogButtons
            back={{ title: t("xp_cancel"), disabled: busy, onPress: onCancel }}
            next={{
              title: t(busy ? "xp_checking" : "xp_approve"),
              disabled: !canApprove,
              onPress: submit,
            }}
          />
        </>
      }
    >
      {subject ? <MoneyText text={subject} weight="semibold" style={styles.subject} /> : null}
      <AppText color={colors.muted} style={styles.hint}>
        {t("mgr_pin_hint")}
      </AppText>
      <PinInput
        autoFocus
        label={t("cx_pin")}
        placeholder={t("xp_pin_ph")}
        value={pin}
        onChangeText={setPin}
        maxLength={MAX_DIGITS}
        onSubmitEditing={submit}
      />
    </Dialog>
  );
}

const styles = StyleSheet.create({
  subject: { marginTop: 6, lineHeight: 20 },
  hint: { marginTop: 6, marginBottom: 16, lineHeight: 20 },
});
