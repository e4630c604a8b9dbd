import { useEffect } from "react";
import { StyleSheet, View } from "react-native";
import { AppText } from "./AppText";
import { Dialog } from "./Dialog";
import { Keypad } from "./Keypad";
import { MessageLine } from "./MessageLine";
import { PinField } from "./PinField";
import { TextLink } from "./TextLink";
import { colors, useHasSideColumn, useIsLowWindow, useIsWide } from "./theme";
import { useLang } from "./useLang";
import { usePinEntry } from "./usePinEntry";

type PinKeypadDialogProps = {
  title: string;
  hints?: readonly string[];
  error?: string;
  /** Whether a refused PIN stays in the field, so that the user can correct it. */
  keepsRefused?: boolean;
  busy: boolean;
  onSubmit: (pin: string) => void;
  onClose: () => void;
};

const KEYS = ["1", "2", "3", "4", "5", "6", "7", "8", "9", "⌫", "0", "OK"] as const;

/** Asks for a PIN in a dialog with its own large keypad. */
export function PinKeypadDialog(props: PinKeypadDialogProps) {
  const { title, hints = [], error, keepsRefused, busy, onSubmit, onClose } = props;
  const { t } = useLang();
  const wide = useIsWide();
  const isLow = useIsLowWindow();
  const hasSideColumn = useHasSideColumn();
  // On a phone in landscape, the keypad is shown beside the dots instead of below them.
  const isFlat = isLow && !hasSideColumn;
  const { pin, change, press, clear, keepRefused, field, read } = usePinEntry();
  useEffect(() => {
    if (!error || busy) return;
    if (keepsRefused) keepRefused();
    else clear();
  }, [error, busy, keepsRefused, keepRefused, clear]);
  const submit = () => {
    // In browsers, tapping "OK" moves the focus to that key.
    field.current?.focus();
    // After a refusal, an empty PIN isn't submitted. It mostly comes from a double tap on "OK": the
    // first tap's PIN was refused and cleared before the second tap.
    const isRepeated = error && read() === "";
    if (!busy && !isRepeated) onSubmit(read());
  };
  return (
    <Dialog title={title} isSheet maxWidth={isFlat ? 720 : 392} onClose={onClose}>
      <View style={styles.parts}>
        <View style={styles.part}>
          {hints.map((hint) => (
            <AppText key={hint} color={colors.muted} style={styles.hint}>
              {hint}
            </AppText>
          ))}
          <View>
            <PinField
              look="dots"
              ref={field}
              label={title}
              value={pin}
              onChange={change}
              onSubmit={submit}
            />
            {busy ? (
              <AppText size={13} color={colors.muted} style={styles.busy}>
                {t("login_verifying")}
              </AppText>
            ) : null}
          </View>
          <View style={styles.message}>
            <MessageLine message={error ? { tone: "bad", text: error } : null} />
          </View>
        </View>
        <View style={styles.part}>
          <Keypad
            isOnWhite
            keys={KEYS}
            keyHeight={isLow ? 48 : wide ? 64 : 56}
            onPress={(key) => (key === "OK" ? submit() : press(key))}
          />
        </View>
      </View>
      <TextLink title={t("cm_cancel")} onPress={onClose} style={styles.cancel} />
    </Dialog>
  );
}

const styles = StyleSheet.create({
  parts: { flexDirection: "row", flexWrap: "wrap", columnGap: 24 },
  part: { flexGrow: 1, flexShrink: 1, flexBasis: 280 },
  hint: { marginTop: 6, lineHeight: 20, textAlign: "center" },
  // Lies over the space below the dots, so that it doesn't move the keypad.
  busy: { position: "absolute", bottom: 0, alignSelf: "center" },
  message: { marginBottom: 12 },
  cancel: { alignSelf: "center", marginTop: 12, marginBottom: -8 },
});
