import { useEffect, useEffectEvent, useState } from "react";
import { startEdcPayment } from "../../shop/payment/startEdcPayment";
import { digitsOf } from "../../staff/pins/digits";
import { useCountdown } from "./useCountdown";

export const APPROVAL_DIGITS = 6;
export const CARD_DIGITS = 4;
const WAIT_SECONDS = 60;

/**
 * Starts the bank's payment app once, and counts down while it waits for the card. The app's answer
 * fills in the approval code and the card's last digits, even after the countdown. Without an
 * answer the cashier types them.
 */
export function useEdcPayment(amount: number) {
  const [hasCard, setHasCard] = useState(false);
  const [approvalCode, setApprovalCode] = useState("");
  const [cardDigits, setCardDigits] = useState("");
  const { secondsLeft, startAgain } = useCountdown(WAIT_SECONDS, hasCard);

  const start = useEffectEvent(async () => {
    const result = await startEdcPayment(amount, `EDC-${Date.now()}`);
    if (!result.ok) return;
    setApprovalCode(digitsOf(result.approvalCode).slice(0, APPROVAL_DIGITS));
    if (result.cardNo) setCardDigits(digitsOf(result.cardNo).slice(-CARD_DIGITS));
    setHasCard(true);
  });
  useEffect(() => {
    void start();
  }, []);

  return {
    phase: hasCard ? "approval" : secondsLeft === 0 ? "error" : "waiting",
    secondsLeft,
    noteCard: () => setHasCard(true),
    waitAgain: startAgain,
    approvalCode,
    typeApproval: (text: string) => setApprovalCode(digitsOf(text).slice(0, APPROVAL_DIGITS)),
    cardDigits,
    typeCard: (text: string) => setCardDigits(digitsOf(text).slice(0, CARD_DIGITS)),
  } as const;
}

export type EdcPaymentState = ReturnType<typeof useEdcPayment>;
