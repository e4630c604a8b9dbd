import { requireOptionalNativeModule } from "expo";
import type { AskBankApp } from "./edcPayment.types";

const edc = requireOptionalNativeModule<{ ask: AskBankApp }>("TamboruEdc");

export const askBankApp: AskBankApp = async (packageName, extras) => {
  if (!edc) throw new Error("failed");
  return edc.ask(packageName, extras);
};
