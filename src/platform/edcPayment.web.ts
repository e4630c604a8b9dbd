import type { CallPaymentApp } from "./edcPayment.types";

export const callPaymentApp: CallPaymentApp = async () => {
  throw new Error("failed");
};
