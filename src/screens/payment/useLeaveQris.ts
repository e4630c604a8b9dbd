import { useEffect, useState } from "react";
import { useSystemBack } from "../../ui/useSystemBack";
import { goBack } from "../navigation";
import type { QrisStatus } from "./useQrisStatus";

/**
 * Lets the cashier leave the QRIS screen. If the payment is being checked just then, the screen
 * stays open until the answer arrives: the guest may have paid already, and the bill could
 * otherwise be paid twice. `step` is "asked" while the cashier is asked whether to leave, and
 * "leaves" while the answer is awaited.
 */
export function useLeaveQris(status: QrisStatus, isBusy: boolean) {
  const [step, setStep] = useState<"stays" | "asked" | "leaves">("stays");
  const leave = () => {
    if (isBusy) setStep("leaves");
    else goBack();
  };
  const back = () => {
    if (status === "expired") leave();
    else if (step === "stays") setStep("asked");
  };

  useEffect(() => {
    if (step !== "leaves" || isBusy) return;
    setStep("stays");
    if (status !== "paid") goBack();
  }, [step, isBusy, status]);

  useSystemBack(back);
  return { step, back, leave, stay: () => setStep("stays") };
}
