import { ApiPath } from "../../backend/api/apiPath";
import { getClockLead } from "../../backend/api/backendClock";
import { apiPost } from "../../backend/api/httpRequests";
import { pullActiveOrders, pullServerHistory } from "../../backend/api/merchantReads";
import { createCachedRequest } from "../../base/createCachedRequest";
import { requestWithTimeout, withTimeout } from "../../base/withTimeout";
import { getBranchId } from "../../session/binding";
import { getSessionToken } from "../../session/session";
import { isIssuedByTill } from "../sales/ids";
import type { PushedTicket } from "./pushTicket";

const HOUR_MS = 3_600_000;
/**
 * From this age on, the ticket of a paid order isn't printed if it arrives after an outage: its
 * dishes must have been served by then.
 */
const MAX_PAID_AGE_MS = 2 * HOUR_MS;
/**
 * From this age on, the ticket of an order that guests have placed themselves isn't printed if it
 * arrives after an outage. The time is longer than `MAX_PAID_AGE_MS`, because the shop may accept
 * such an order hours later, and the backend doesn't say when.
 */
const MAX_GUEST_ORDER_AGE_MS = 8 * HOUR_MS;
/**
 * From this age on, a queued kitchen ticket isn't printed any more, and a void isn't shown any
 * more.
 */
const MAX_QUEUED_AGE_MS = 8 * HOUR_MS;
/** How long a ticket waits for the backend's answer before it is printed without one. */
const ANSWER_TIMEOUT_MS = 3000;

/** Whether `at` is at least `maxAgeMs` before `now`. False if `at` isn't known (NaN). */
export const isLongAgo = (at: number, now: number, maxAgeMs = MAX_PAID_AGE_MS) =>
  now - at >= maxAgeMs;

/**
 * Whether a ticket is hours old, so that it needn't be printed. The age counts from the payment. If
 * guests have placed the order themselves and it isn't paid, it counts from the order. `awayMs`:
 * how old the ticket can be at most, because the device was offline for that time. Only times of
 * the backend's clock count: a till's clock may be wrong. Returns false if there is no such time,
 * for example for a till's unpaid order. Rejects on a timeout.
 */
export async function isTicketOutdated(ticket: PushedTicket, awayMs = 0): Promise<boolean> {
  // The device was offline for less than two hours, or not at all. So the ticket can't be older.
  if (awayMs < MAX_PAID_AGE_MS) return false;
  const { paid, active } = await withTimeout(readOrders(), ANSWER_TIMEOUT_MS);
  const { salesNum, content } = ticket;
  const orderId = String(content.orderId);
  const payment = paid.find(({ id, orderNumber }) => {
    return id === orderId || (orderNumber === salesNum && isIssuedByTill(salesNum));
  });
  // The time of a till's order may be from the till's clock. An order that guests have placed
  // themselves has the backend's time.
  const isGuestOrder = salesNum === orderId;
  const order = isGuestOrder ? active.find(({ id }) => String(id) === orderId) : undefined;
  const countedFrom = payment ? payment.paidAt : order?.createdAt;
  const lead = getClockLead() ?? Number.NaN;
  const maxAgeMs = isGuestOrder ? MAX_GUEST_ORDER_AGE_MS : MAX_PAID_AGE_MS;
  return isLongAgo(parseTimeWithZone(countedFrom), Date.now() - lead, maxAgeMs);
}

const parseTimeWithZone = (stamp = "") =>
  /\d(Z|[+-]\d\d:?\d\d)$/i.test(stamp) ? Date.parse(stamp) : Number.NaN;

/**
 * Whether a queued kitchen ticket or a void is over eight hours old. The device's clock may have
 * been set since, so the backend's clock must confirm the age. `leadThen`: how far the device's
 * clock was ahead of the backend's at `madeAt`. Returns false if that isn't known or the backend
 * gives no answer.
 */
export async function isOverEightHoursOld(madeAt: string, leadThen?: number): Promise<boolean> {
  const waited = Date.now() - Date.parse(madeAt);
  if (leadThen === undefined || !(waited >= MAX_QUEUED_AGE_MS)) return false;
  const lead = await readClockLead();
  return lead !== undefined && waited - (lead - leadThen) >= MAX_QUEUED_AGE_MS;
}

/**
 * How long an answer of the backend is reused. Several queued documents are checked right after
 * each other, and one answer is enough for all.
 */
const CACHE_MS = 10_000;

const readOrders = createCachedRequest(fetchOrders, CACHE_MS);

/**
 * Asks the backend for its time, because the device's clock may have been set since the last
 * answer. Returns how far the device's clock is ahead, or undefined if the backend doesn't give its
 * time.
 */
const readClockLead = createCachedRequest(async () => {
  const body = { branchId: getBranchId() };
  const answer = await requestWithTimeout(
    (signal) => apiPost(ApiPath.checkBranch, body, { signal }),
    ANSWER_TIMEOUT_MS,
  ).catch(() => null);
  return answer?.headers.has("Date") ? getClockLead() : undefined;
}, CACHE_MS);

/**
 * Loads the paid and the active orders from the backend. Returns two empty lists if either can't be
 * loaded: an order that seems unpaid may be a paid one.
 */
async function fetchOrders() {
  // After an offline sign-in there is no token. A request would then end the session.
  const answers = getSessionToken() && Promise.all([pullServerHistory(500), pullActiveOrders()]);
  const [paid, active] = (await answers) || [];
  return paid?.ok && active?.ok
    ? { paid: paid.data, active: active.data }
    : { paid: [], active: [] };
}
