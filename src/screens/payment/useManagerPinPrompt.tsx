import { type ReactNode, useRef, useState } from "react";
import type { Payment } from "../../shop/payment/payment";
import { approvePaymentWithPin, type PinVerdict } from "../../shop/payment/pinGate";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";
import { ManagerPinPrompt } from "../approval/ManagerPinPrompt";

type PinResult = Extract<PinVerdict, { ok: true }> | "offline" | null;

export type PinPrompt = {
  /**
   * Asks for a PIN until one is accepted. Returns "offline" if the backend can't check it, and null
   * if the cashier cancels.
   */
  judge: (payment: Payment) => Promise<PinResult>;
  dialog: ReactNode;
};

/** Asks for a manager's PIN before a payment is saved. After a wrong PIN, the prompt stays open. */
export function useManagerPinPrompt(): PinPrompt {
  const { t } = useLang();
  const [payment, setPayment] = useState<Payment | null>(null);
  const [busy, run] = useBusy();
  const [error, setError] = useState("");
  const resolvePrompt = useRef<(result: PinResult) => void>(() => {});

  const closePrompt = (result: PinResult) => {
    setPayment(null);
    resolvePrompt.current(result);
  };
  const submit = (pin: string) =>
    run(async () => {
      if (!payment) return;
      setError("");
      // If an earlier attempt got no answer, the backend may have the payment already. It
      // recognises the payment by its key, and doesn't book it again.
      const result = await approvePaymentWithPin(payment, pin).catch(() => null);
      if (result?.ok) closePrompt(result);
      else if (result?.reason === "offline") closePrompt("offline");
      else setError(result?.message || t("pay_issue_fail"));
    });
  return {
    judge: (newPayment) =>
      new Promise((resolve) => {
        resolvePrompt.current = resolve;
        setError("");
        setPayment(newPayment);
      }),
    dialog: (
      <ManagerPinPrompt
        visible={payment !== null}
        busy={busy}
        error={error}
        onSubmit={submit}
        onCancel={() => closePrompt(null)}
      />
    ),
  };
}
