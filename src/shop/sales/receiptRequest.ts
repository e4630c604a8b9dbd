import { enqueueSync } from "../../backend/outbox/outbox";
import { roundHalfUp } from "../../base/rounding";

/** Queues the wish for a receipt by e-mail. Each call is a wish of its own. */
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
