import { notifyLocal } from "../../backend/notifications/notifyLocal";
import { subscribeWsStatus } from "../../backend/realtime/channels";
import { onWsMessage, type WsMessage } from "../../backend/realtime/messages";
import { tr } from "../../base/i18n/lookup";
import type { Unsubscribe } from "../../base/listeners";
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
    !/kitchen|ticket|order[-_]accepted/i.test(type) &&
    !isStatusNews(type) &&
    /order|qel|self/i.test(type)
  );
}

/** An order that people know already has got further, or come to its end. */
const isStatusNews = (type: string) => /order[-_]status/i.test(type);

/** A burst of news is worth one look. */
const GATHER_MS = 800;

/** The listener hears that the backend may list other orders than before. */
export function onOrdersChanged(listener: () => void): Unsubscribe {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const tellSoon = () => {
    timer ??= setTimeout(() => {
      timer = undefined;
      listener();
    }, GATHER_MS);
  };
  const stops = [
    onWsMessage((message) => {
      if (isStatusNews(message.type) || readOrderNews(message) !== null) tellSoon();
    }),
    // Whatever was said during an outage was said to nobody.
    subscribeWsStatus((isConnected) => isConnected && tellSoon()),
  ];
  return () => {
    for (const stop of stops) stop();
    clearTimeout(timer);
  };
}

/** Whatever screen is open: guests wait also while the cashier is selling. */
export function announceOrder(message: WsMessage): void {
  const code = readOrderNews(message);
  if (code === null) return;
  void notifyLocal(tr("qel_push_title"), code || tr("qel_push_body"), { code }, "kasir");
}
