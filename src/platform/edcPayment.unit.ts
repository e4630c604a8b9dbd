import type { AskBankApp } from "./edcPayment.types";

type Call = Parameters<AskBankApp>;

let answer: AskBankApp = async () => ({});

/** What the bank's app has been asked, each time. */
export const unitBankCalls: Call[] = [];

/** Scripts what it answers from now on. */
export function setBankAnswer(next: AskBankApp): void {
  answer = next;
}

export const askBankApp: AskBankApp = (...call) => {
  unitBankCalls.push(call);
  return answer(...call);
};
