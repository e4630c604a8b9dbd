import { useRef, useState } from "react";
import { StyleSheet, TextInput, View } from "react-native";
import { digitsOf } from "../staff/pins/digits";
import { AppText } from "./AppText";
import { Dialog } from "./Dialog";
import { ErrorRow } from "./ErrorRow";
import { PinKeypad } from "./PinKeypad";
import { PinDots } from "./PinMarks";
import { TextLink } from "./TextLink";
import { colors, useIsWide } from "./theme";
import { useLang } from "./useLang";

/** As many as a staff PIN has at most. */
export const MAX_STAFF_PIN_DIGITS = 6;

type PinPadSheetProps = {
  title: string;
  hints?: readonly string[];
  error?: string;
  busy: boolean;
  onSubmit: (pin: string) => void;
  onClose: () => void;
};

const KEYS = ["1", "2", "3", "4", "5", "6", "7", "8", "9", "⌫", "0", "OK"] as const;

/** Asks for a PIN with large keys of its own. A keyboard that is connected types too. */
export function PinPadSheet(props: PinPadSheetProps) {
  const { title, hints = [], error, busy, onSubmit, onClose } = props;
  const { t } = useLang();
  const wide = useIsWide();
  const [pin, setPin] = useState("");
  // Two quick presses come before the first one is drawn.
  const latest = useRef("");
  const field = useRef<TextInput>(null);

  const change = (next: string) => {
    latest.current = digitsOf(next).slice(0, MAX_STAFF_PIN_DIGITS);
    setPin(latest.current);
  };
  const submit = () => {
    if (!busy) onSubmit(latest.current);
  };
  const press = (key: (typeof KEYS)[number]) => {
    field.current?.focus();
    if (key === "OK") submit();
    else change(key === "⌫" ? latest.current.slice(0, -1) : latest.current + key);
  };

  return (
    <Dialog title={title} isSheet maxWidth={392} onClose={onClose}>
      {hints.map((hint) => (
        <AppText key={hint} color={colors.muted} style={styles.hint}>
          {hint}
        </AppText>
      ))}
      <View style={styles.dots}>
        <PinDots typed={pin.length} length={MAX_STAFF_PIN_DIGITS} />
        <TextInput
          ref={field}
          autoFocus
          accessibilityLabel={title}
          secureTextEntry
          autoComplete="one-time-code"
          inputMode="none"
          showSoftInputOnFocus={false}
          caretHidden
          value={pin}
          onChangeText={change}
          submitBehavior="submit"
          onSubmitEditing={submit}
          style={styles.field}
        />
      </View>
      {error ? <ErrorRow text={error} style={styles.error} /> : null}
      <PinKeypad isOnWhite keys={KEYS} keyHeight={wide ? 64 : 56} onPress={press} />
      <TextLink title={t("cm_cancel")} onPress={onClose} style={styles.cancel} />
    </Dialog>
  );
}

const styles = StyleSheet.create({
  hint: { marginTop: 6, lineHeight: 20 },
  dots: { justifyContent: "center", height: 64 },
  // The dots are what one sees of it.
  field: { ...StyleSheet.absoluteFill, opacity: 0 },
  error: { marginBottom: 12 },
  cancel: { alignSelf: "center", marginTop: 12, marginBottom: -8 },
});
