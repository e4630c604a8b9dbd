import type { CallPaymentApp } from "./edcPayment.types";

type Call = Parameters<CallPaymentApp>;

let answer: CallPaymentApp = async () => ({});

/** All calls of the payment app so far. */
export const unitPaymentAppCalls: Call[] = [];

/** Sets how the payment app answers from now on. */
export function setPaymentAppAnswer(next: CallPaymentApp): void {
  answer = next;
}

export const callPaymentApp: CallPaymentApp = (...call) => {
  unitPaymentAppCalls.push(call);
  return answer(...call);
};
