import type { InputProps } from "../../ui/Input";
import { PinInput } from "../../ui/PinInput";
import { useLang } from "../../ui/useLang";

/** The PIN of the terminal itself, which the backend sometimes asks for. */
export function TerminalPinField(props: InputProps) {
  const { t } = useLang();
  return (
    <PinInput
      label={t("inst_term_pin_title")}
      required
      placeholder={t("inst_term_pin_ph")}
      {...props}
    />
  );
}
