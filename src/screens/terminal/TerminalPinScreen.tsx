/*
 * A single step value decides which of three panels is on screen: the PIN form, the takeover
 * question or the closing panel. Submitting the form passes the picked terminal, the PIN and the
 * step setter to `bindToTerminal`, and confirming the takeover passes the same to
 * `takeTerminalOver`, along with the message of the current step. Both calls go through one `run`,
 * whose busy flag reaches both panels.
 */
import { useState } from "react";
import {
  type BindingStep,
  bindToTerminal,
  normalizePickedTerminal,
  takeTerminalOver,
} from "../../staff/terminal/bindToTerminal";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";
import { openRoute, useRouteParams } from "../navigation";
import { BindingDonePanel } from "./BindingDonePanel";
import { BindingStepScreen } from "./BindingStepScreen";
import { TerminalPinForm } from "./TerminalPinForm";
import { TerminalTakeoverPanel } from "./TerminalTakeoverPanel";

/**
 * The last step of binding a device: asks for the terminal's PIN. If another device is bound to the
 * terminal, also asks whether to take the terminal from it.
 */
export function TerminalPinScreen() {
  const { t } = useLang();
  const pick = normalizePickedTerminal(useRouteParams<"TerminalPin">());
  const [busy, run] = useBusy();
  // Kept here and not in the form, because the takeover sends the PIN again after the form has
  // been unmounted.
  const [pin, setPin] = useState("");
  const [step, setStep] = useState<BindingStep>({ at: "pin" });

  return (
    <BindingStepScreen
      step={3}
      title={t("terminal_pin_title")}
      lead={`${pick.branchName} · ${pick.terminalName}`}
    >
      {step.at === "pin" ? (
        <TerminalPinForm
          pin={pin}
          onChange={(typed) => {
            // Each edit also replaces the step with one that has no error, so a complaint about
            // the former PIN doesn't stay beside the new one.
            setPin(typed);
            setStep({ at: "pin" });
          }}
          error={step.error}
          busy={busy}
          onSubmit={() => run(() => bindToTerminal(pick, pin, setStep))}
        />
      ) : null}
      {step.at === "takeover" ? (
        <TerminalTakeoverPanel
          {...step}
          busy={busy}
          onConfirm={() => run(() => takeTerminalOver(pick, pin, step.message, setStep))}
          onBack={() => setStep({ at: "pin" })}
        />
      ) : null}
      {step.at === "done" ? (
        <BindingDonePanel
          terminal={`${pick.branchName} · ${pick.terminalCode}`}
          kickedUserId={step.kickedUserId}
          onSignIn={() => openRoute("Login")}
        />
      ) : null}
    </BindingStepScreen>
  );
}
