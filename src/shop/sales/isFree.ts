import { mapPayMethodToBe } from "./backendMethod";
import { methodLabel } from "./methodLabel";

/**
 * Whether a payment method, by any of its names, is one with which guests pay nothing:
 * "Compliment", and "Non-Sales" for what staff use themselves.
 */
export const isFree = (method: string) =>
  mapPayMethodToBe(method) === "COMPLIMENT" ||
  methodLabel(method, (key) => key) === "suc_m_nonsales";
