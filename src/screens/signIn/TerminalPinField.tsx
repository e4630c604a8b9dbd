import type { InputProps } from "../../ui/Input";
import { PinInput } from "../../ui/PinInput";
import { useLang } from "../../ui/useLang";

/** The field for the terminal's own PIN, which the backend asks for in some cases. */
export function TerminalPinField(props: InputProps) {
  const { t } = useLang();
  return (
    <PinInput
      // The field appears below the one that the user has just filled in. On a phone it is then
      // outside of the visible part, and the focus scrolls to it.
      autoFocus
      label={t("inst_term_pin_title")}
      required
      placeholder={t("inst_term_pin_ph")}
      {...props}
    />
  );
}
