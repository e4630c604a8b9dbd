import { requireOptionalNativeModule } from "expo";
import type { CallPaymentApp } from "./edcPayment.types";

const edc = requireOptionalNativeModule<{ ask: CallPaymentApp }>("TamboruEdc");

export const callPaymentApp: CallPaymentApp = async (packageName, extras) => {
  if (!edc) throw new Error("failed");
  return edc.ask(packageName, extras);
};
