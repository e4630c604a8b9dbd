import { getBackendTime } from "../../backend/api/backendClock";
import { notifyLocal } from "../../backend/notifications/notifyLocal";
import { subscribeWsStatus } from "../../backend/realtime/channels";
import { onWsMessage, type WsMessage } from "../../backend/realtime/messages";
import { tr } from "../../base/i18n/lookup";
import type { Unsubscribe } from "../../base/listeners";
import { firstNonNull, readRecord, readText } from "../../base/reading";
import { parseStoredTime } from "../../base/time/zone";
import { getSessionOrDeviceTag } from "../../session/device/deviceTag";
import { getSessionToken } from "../../session/session";
import type { OnlineOrderRow } from "./onlineOrder";
import { pullNewOrders } from "./pullOrders";
import { setOrdersUnseen } from "./unseenOrders";

/**
 * Returns the number of the new online order that a live message announces; empty if the message
 * has none. Returns null for other messages, and on devices that don't take orders.
 */
export function readNewOrderNumber({ type, payload }: WsMessage): string | null {
  if (!isNewOrderMessage(type.trim()) || !canTakeOrders()) return null;
  return readText(firstNonNull(readRecord(payload), "code", "no"));
}

const canTakeOrders = () => ["kasir", "full_access"].includes(getSessionOrDeviceTag());

function isNewOrderMessage(type: string): boolean {
  if (/^online[-_]order[-_]incoming$/i.test(type)) return true;
  return (
    !/kitchen|ticket|order[-_]accepted/i.test(type) &&
    !isStatusMessage(type) &&
    /order|qel|self/i.test(type)
  );
}

/** Whether the message is about a new status of an order that was announced before. */
const isStatusMessage = (type: string) => /order[-_]status/i.test(type);

/** Messages that arrive within this time cause one call of the listener. */
const BATCH_MS = 800;

/**
 * Calls the listener when the backend's list of online orders may have changed. `further`: the
 * numbers of orders with a new status; null if any order may have changed, or if there may be new
 * ones. Returns a function that ends this.
 */
export function onOrdersChanged(
  listener: (further: ReadonlySet<string> | null) => void,
): Unsubscribe {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let further: Set<string> | null = new Set();
  const notifySoon = (code = "") => {
    if (code) further?.add(code);
    else further = null;
    timer ??= setTimeout(() => {
      const batch = further;
      timer = undefined;
      further = new Set();
      listener(batch);
    }, BATCH_MS);
  };
  const stops = [
    onWsMessage((message) => {
      if (isStatusMessage(message.type)) notifySoon(readText(readRecord(message.payload).salesNum));
      else if (readNewOrderNumber(message) !== null) notifySoon();
    }),
    // Live messages that were sent during an outage may be lost, so any order may have changed.
    subscribeWsStatus((isConnected) => isConnected && notifySoon()),
  ];
  return () => {
    for (const stop of stops) stop();
    clearTimeout(timer);
  };
}

/**
 * The order numbers that were announced or listed on this device. Each has the time at which the
 * last order with that number was placed or announced, by the backend's clock.
 */
const knownOrderTimes = new Map<string, number>();

type PlacedOrder = Pick<OnlineOrderRow, "code" | "orderedAt">;

export function markOrdersKnown(orders: readonly PlacedOrder[]): void {
  for (const { code, orderedAt } of orders) rememberOrder(code, parseStoredTime(orderedAt));
}

function rememberOrder(code: string, at: number): void {
  knownOrderTimes.set(code, Math.max(knownOrderTimes.get(code) ?? 0, at || 0));
}

/**
 * An order whose number is already known counts as a new one if it was placed more than this time
 * after the known order. The backend's order numbers may start again each day. The margin allows
 * for clocks that are wrong by some hours.
 */
const REUSED_NUMBER_MS = 6 * 3_600_000;

function isKnown({ code, orderedAt }: PlacedOrder): boolean {
  const at = knownOrderTimes.get(code);
  return at !== undefined && !(parseStoredTime(orderedAt) > at + REUSED_NUMBER_MS);
}

/** Notifies the cashier if the message announces a new online order, whatever screen is open. */
export function notifyOfNewOrder(message: WsMessage): void {
  const code = readNewOrderNumber(message);
  if (code !== null) announce(code);
}

/**
 * The pauses between the attempts to fetch the orders after an outage. Each pause is twice as long
 * as the one before. The attempts end after about an hour.
 */
const FIRST_PAUSE_MS = 2000;
const LONGEST_PAUSE_MS = 3_600_000;

let retryTimer: ReturnType<typeof setTimeout> | undefined;

/**
 * Notifies the cashier of online orders that were placed during an outage. If a list of orders
 * can't be fetched completely, tries again for about an hour.
 */
export const notifyOfMissedOrders = () => fetchMissedOrders(FIRST_PAUSE_MS);

async function fetchMissedOrders(pauseMs: number): Promise<void> {
  // Without a token, the backend can't be asked.
  if (!canTakeOrders() || !getSessionToken()) return;
  const { orders, isWhole } = await pullNewOrders().catch(() => ({ orders: [], isWhole: false }));
  clearTimeout(retryTimer);
  if (!isWhole && pauseMs < LONGEST_PAUSE_MS) {
    retryTimer = setTimeout(fetchMissedOrders, pauseMs, 2 * pauseMs);
  }
  const missed = orders.filter((order) => !isKnown(order) && isRecent(order));
  if (missed.length === 0) return;
  markOrdersKnown(missed);
  setOrdersUnseen(true);
  announce(missed.length === 1 ? (missed[0]?.code ?? "") : "");
}

/** Orders that are older than this aren't announced any more. */
const MAX_ANNOUNCED_AGE_MS = 12 * 3_600_000;

const isRecent = ({ orderedAt }: OnlineOrderRow) =>
  !(getBackendTime() - parseStoredTime(orderedAt) >= MAX_ANNOUNCED_AGE_MS);

function announce(code: string): void {
  if (code) rememberOrder(code, getBackendTime());
  void notifyLocal(tr("qel_push_title"), code || tr("qel_push_body"), { code }, "kasir");
}
