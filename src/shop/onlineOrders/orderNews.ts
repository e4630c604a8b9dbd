import { getClockLead } from "../../backend/api/backendClock";
import { notifyLocal } from "../../backend/notifications/notifyLocal";
import { subscribeWsStatus } from "../../backend/realtime/channels";
import { onWsMessage, type WsMessage } from "../../backend/realtime/messages";
import { tr } from "../../base/i18n/lookup";
import type { Unsubscribe } from "../../base/listeners";
import { firstNonNull, readRecord, readText } from "../../base/reading";
import { instantOf } from "../../base/time/zone";
import { getWorkTag } from "../../session/device/effectiveTag";
import { getSessionToken } from "../../session/session";
import type { OnlineOrderRow } from "./onlineOrder";
import { pullNewOrders } from "./pullOrders";
import { noteOrdersUnseen } from "./unseenOrders";

/**
 * The number of the online order that a message tells of, which may be empty. null for other messages, and
 * on devices where nobody takes orders.
 */
export function readOrderNews({ type, payload }: WsMessage): string | null {
  if (!isOrderNews(type.trim()) || !takesOrders()) return null;
  return readText(firstNonNull(readRecord(payload), "code", "no"));
}

const takesOrders = () => ["kasir", "full_access"].includes(getWorkTag());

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

/**
 * The listener hears that the backend may list other orders than before: those with these numbers, which have got
 * further, as with each tap in the kitchen; or any others, without numbers.
 */
export function onOrdersChanged(
  listener: (further: ReadonlySet<string> | null) => void,
): Unsubscribe {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let further: Set<string> | null = new Set();
  const tellSoon = (code = "") => {
    if (code) further?.add(code);
    else further = null;
    timer ??= setTimeout(() => {
      const heard = further;
      timer = undefined;
      further = new Set();
      listener(heard);
    }, GATHER_MS);
  };
  const stops = [
    onWsMessage((message) => {
      if (isStatusNews(message.type)) tellSoon(readText(readRecord(message.payload).salesNum));
      else if (readOrderNews(message) !== null) tellSoon();
    }),
    // Whatever was said during an outage was said to nobody.
    subscribeWsStatus((isConnected) => isConnected && tellSoon()),
  ];
  return () => {
    for (const stop of stops) stop();
    clearTimeout(timer);
  };
}

/**
 * The numbers of orders that somebody has heard of here, or has seen in the list. Each with a time on the merchant's
 * clocks: when the last order with that number was placed, or heard of.
 */
const known = new Map<string, number>();

type Placed = Pick<OnlineOrderRow, "code" | "orderedAt">;

export function noteKnownOrders(orders: readonly Placed[]): void {
  for (const { code, orderedAt } of orders) noteKnown(code, instantOf(orderedAt));
}

function noteKnown(code: string, at: number): void {
  known.set(code, Math.max(known.get(code) ?? 0, at || 0));
}

/**
 * The merchant's numbers may begin anew each day: an order that was placed so much later is another one. No midnight
 * decides, and no clock that is an hour wrong.
 */
const ANOTHER_MS = 6 * 3_600_000;

function isKnown({ code, orderedAt }: Placed): boolean {
  const at = known.get(code);
  return at !== undefined && !(instantOf(orderedAt) > at + ANOTHER_MS);
}

/** Whatever screen is open: guests wait also while the cashier is selling. */
export function announceOrder(message: WsMessage): void {
  const code = readOrderNews(message);
  if (code !== null) announce(code);
}

/** After an outage the backend may need a moment. Each pause is twice as long as the one before, for an hour in all. */
const FIRST_PAUSE_MS = 2000;
const LONGEST_PAUSE_MS = 3_600_000;

let nextLook: ReturnType<typeof setTimeout> | undefined;

/** What guests have ordered during an outage was told to nobody. While that can't be known, the till asks again. */
export const announceMissedOrders = () => lookForMissed(FIRST_PAUSE_MS);

async function lookForMissed(pauseMs: number): Promise<void> {
  // Without a token, nobody can ask.
  if (!takesOrders() || !getSessionToken()) return;
  const { orders, isWhole } = await pullNewOrders().catch(() => ({ orders: [], isWhole: false }));
  clearTimeout(nextLook);
  if (!isWhole && pauseMs < LONGEST_PAUSE_MS) {
    nextLook = setTimeout(lookForMissed, pauseMs, 2 * pauseMs);
  }
  const missed = orders.filter((order) => !isKnown(order) && isNews(order));
  if (missed.length === 0) return;
  noteKnownOrders(missed);
  noteOrdersUnseen(true);
  announce(missed.length === 1 ? (missed[0]?.code ?? "") : "");
}

/** What has stood there since yesterday, nobody answers any more. */
const FORGOTTEN_MS = 12 * 3_600_000;

const isNews = ({ orderedAt }: OnlineOrderRow) =>
  !(Date.now() - instantOf(orderedAt) >= FORGOTTEN_MS);

function announce(code: string): void {
  if (code) noteKnown(code, Date.now() - (getClockLead() ?? 0));
  void notifyLocal(tr("qel_push_title"), code || tr("qel_push_body"), { code }, "kasir");
}
