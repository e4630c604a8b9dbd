import { useState } from "react";
import {
  type LoginBlock,
  type PasswordForm,
  type PickStage,
  submitPassword,
} from "../../staff/signIn/passwordStage";
import { getPendingSignIn } from "../../staff/signIn/pendingPin";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";
import { useRequestSignal } from "../../ui/useRequestSignal";
import { useStateFor } from "../../ui/useStateFor";
import { useTerminalBinding } from "../terminal/useTerminalBinding";

type FormProblem = { kind: "tooShort" } | { kind: "refused"; text: string };

/**
 * Manages the first step of the sign-in: the typed user name and password, and the result of
 * submitting them. `onSubmit`: called before they are sent.
 */
export function usePasswordForm(onSubmit: () => void) {
  const { t } = useLang();
  const [busy, run] = useBusy();
  const nextSignal = useRequestSignal();
  const [form, setForm] = useState<PasswordForm>(() => ({
    username: getPendingSignIn()?.stage.username ?? "",
    password: "",
    terminalPin: "",
  }));
  // Binding the device again may solve the problem, so it isn't shown afterwards.
  const boundAt = useTerminalBinding()?.boundAt;
  const [problem, setProblem] = useStateFor<FormProblem | null>(boundAt, null);
  const [asksTerminalPin, setAsksTerminalPin] = useState(false);
  const [pick, setPick] = useState<PickStage | null>(null);
  const [block, setBlock] = useState<LoginBlock | null>(null);

  const change = (typed: Partial<PasswordForm>) => {
    setForm((current) => ({ ...current, ...typed }));
    setProblem(null);
  };

  const submit = () =>
    run(async () => {
      setProblem(null);
      onSubmit();
      const signal = nextSignal();
      const outcome = await submitPassword(form, signal);
      if (signal.aborted) return;
      switch (outcome.kind) {
        case "pin":
          // Offline, the password stays in the form. The user may have to submit it again after too
          // many wrong PINs.
          if (outcome.online) change({ password: "" });
          break;
        case "pick":
          setPick(outcome.stage);
          change({ password: "" });
          break;
        case "blocked":
          setBlock(outcome.block);
          // Shown in the form when the user goes back to it, because the device still isn't bound.
          if (outcome.block === "unbound") {
            setProblem({ kind: "refused", text: t("terminal_unbound_hint") });
          }
          break;
        case "refused":
          if (outcome.asksTerminalPin) setAsksTerminalPin(true);
          setProblem(outcome);
          break;
        default:
          setProblem(outcome);
      }
    });

  /** Fills in the user name if the field is still empty. */
  const offerUsername = (username: string) =>
    setForm((current) => (current.username.trim() ? current : { ...current, username }));

  const closePick = () => {
    setPick(null);
    change({ password: "" });
  };

  return {
    form,
    change,
    offerUsername,
    canSubmit: !busy && form.username.trim() !== "" && form.password !== "",
    submit,
    busy,
    problem,
    asksTerminalPin,
    pick,
    closePick,
    block,
    closeBlock: () => setBlock(null),
  };
}
