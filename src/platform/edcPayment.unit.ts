import type { AskBankApp } from "./edcPayment.types";

type Call = Parameters<AskBankApp>;

let answer: AskBankApp = async () => ({});

/** All calls of the payment app so far. */
export const unitBankCalls: Call[] = [];

/** Sets how the payment app answers from now on. */
export function setBankAnswer(next: AskBankApp): void {
  answer = next;
}

export const askBankApp: AskBankApp = (...call) => {
  unitBankCalls.push(call);
  return answer(...call);
};
