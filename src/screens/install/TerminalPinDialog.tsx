/*
 * Fits the general PIN dialog to a terminal's PIN by supplying the translated texts and putting
 * the terminal's code in the title. It keeps no state of its own.
 */
import type { InstallError } from "../../staff/terminal/installTerminal";
import { PinDialog } from "../../ui/PinDialog";
import { useLang } from "../../ui/useLang";

type TerminalPinDialogProps = {
  terminalCode: string;
  error?: InstallError;
  busy: boolean;
  onType: () => void;
  onSubmit: (pin: string) => void;
  onClose: () => void;
};

/**
 * `actions` collects the props not named here, which are the three callbacks, and passes them on
 * unchanged under the same names.
 */
export function TerminalPinDialog({
  terminalCode,
  error,
  busy,
  ...actions
}: TerminalPinDialogProps) {
  const { t } = useLang();
  return (
    <PinDialog
      title={`${t("inst_term_pin_title")}, ${terminalCode}`}
      placeholder={t("inst_term_pin_ph")}
      error={error && t(error)}
      busy={busy}
      button={{ title: t(busy ? "inst_loading" : "inst_do_bind") }}
      cancelTitle={t("c_cancel")}
      {...actions}
    />
  );
}
