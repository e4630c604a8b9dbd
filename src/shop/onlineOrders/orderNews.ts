import { notifyLocal } from "../../backend/notifications/notifyLocal";
import type { WsMessage } from "../../backend/realtime/messages";
import { tr } from "../../base/i18n/lookup";
import { firstNonNull, readRecord, readText } from "../../base/reading";
import { getWorkTag } from "../../session/device/effectiveTag";

/**
 * The number of the online order that a message tells of, which may be empty. null for other messages, and
 * on devices where nobody takes orders.
 */
export function readOrderNews({ type, payload }: WsMessage): string | null {
  if (!isOrderNews(type.trim()) || !["kasir", "full_access"].includes(getWorkTag())) return null;
  return readText(firstNonNull(readRecord(payload), "code", "no"));
}

function isOrderNews(type: string): boolean {
  if (/^online[-_]order[-_]incoming$/i.test(type)) return true;
  return (
    !/kitchen|ticket|order-status|order[-_]accepted/i.test(type) && /order|qel|self/i.test(type)
  );
}

/** Whatever screen is open: guests wait also while the cashier is selling. */
export function announceOrder(message: WsMessage): void {
  const code = readOrderNews(message);
  if (code === null) return;
  void notifyLocal(tr("qel_push_title"), code || tr("qel_push_body"), { code }, "kasir");
}
