import type { AskBankApp } from "./edcPayment.types";

export const askBankApp: AskBankApp = async () => {
  throw new Error("failed");
};
