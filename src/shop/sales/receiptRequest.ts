import { enqueueSync } from "../../backend/outbox/outbox";
import { roundHalfUp } from "../../base/rounding";

/**
 * Queues a receipt that the backend will send by e-mail. Each call queues another e-mail. `no`: the
 * sales number.
 */
export function recordReceiptEmail(
  email: string,
  no: string,
  total: number,
  method: string,
  orderId?: number,
): void {
  const sale = { no, ...(orderId && { orderId }), total: roundHalfUp(total), method };
  enqueueSync("receipt", { email: email.trim(), ...sale });
}
