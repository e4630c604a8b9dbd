import type { InputProps } from "../../ui/Input";
import { PinInput } from "../../ui/PinInput";
import { useLang } from "../../ui/useLang";

/** The PIN of the terminal itself, which the backend sometimes asks for. */
export function TerminalPinField(props: InputProps) {
  const { t } = useLang();
  return (
    <PinInput
      // It appears below what the user has just typed, on a phone out of sight.
      autoFocus
      label={t("inst_term_pin_title")}
      required
      placeholder={t("inst_term_pin_ph")}
      {...props}
    />
  );
}
