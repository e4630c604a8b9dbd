import { useEffect, useState } from "react";
import { useSystemBack } from "../../ui/useSystemBack";
import { goBack } from "../navigation";
import type { QrisStatus } from "./useQrisStatus";

/**
 * The way back from a payment that may have come in already: it waits for the answer that is on its way.
 * Otherwise the same bill could be paid once more.
 */
export function useLeaving(status: QrisStatus, isBusy: boolean) {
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
