import { enqueueSync } from "../../backend/outbox/outbox";
import { roundHalfUp } from "../../base/rounding";

/** Queues the wish for a receipt by e-mail. Each call is a wish of its own. */
export function recordReceiptEmail(email: string, no: string, total: number, method: string): void {
  enqueueSync("receipt", { email: email.trim(), no, total: roundHalfUp(total), method });
}
