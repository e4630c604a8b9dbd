import { ApiPath } from "../../backend/api/apiPath";
import { getClockLead } from "../../backend/api/backendClock";
import { pullActiveOrders, pullServerHistory } from "../../backend/api/merchantReads";
import { apiPost } from "../../backend/api/verbs";
import { askOnce } from "../../base/askOnce";
import { requestWithTimeout, withTimeout } from "../../base/withTimeout";
import { getBranchId } from "../../session/binding";
import { getSessionToken } from "../../session/session";
import { isTillNumber } from "../sales/ids";
import type { PushedTicket } from "./pushTicket";

const HOUR_MS = 3_600_000;
const LONG_MS = 2 * HOUR_MS;
/** Guests may order hours before the shop accepts, and nobody tells when it did. */
const GUESTS_LONG_MS = 8 * HOUR_MS;
const PAPER_LONG_MS = 8 * HOUR_MS;
/** The cook waits for the paper meanwhile. */
const ANSWER_MS = 3000;

/** What was asked then was made by word of mouth, or by nobody. Where nobody knows, it wasn't. */
export const isLongAgo = (at: number, now: number, longMs = LONG_MS) => now - at >= longMs;

/**
 * Whether a ticket that the device has found waiting was asked hours ago. Only the merchant's own clock can say
 * so: a till's may be wrong, and an order that was rung up yesterday may have been paid just now.
 */
export async function isCertainlyOld(ticket: PushedTicket, awayMs = 0): Promise<boolean> {
  // What has come meanwhile is no older than that.
  if (awayMs < LONG_MS) return false;
  const { paid, active } = await withTimeout(readOrders(), ANSWER_MS);
  const { salesNum, content } = ticket;
  const orderId = String(content.orderId);
  const payment = paid.find(({ id, orderNumber }) => {
    return id === orderId || (orderNumber === salesNum && isTillNumber(salesNum));
  });
  // What a till has sold may be dated by the till. Guests order from the merchant himself.
  const isGuests = salesNum === orderId;
  const order = isGuests ? active.find(({ id }) => String(id) === orderId) : undefined;
  const askedAt = payment ? payment.paidAt : order?.createdAt;
  const lead = getClockLead() ?? Number.NaN;
  const longMs = isGuests ? GUESTS_LONG_MS : LONG_MS;
  return isLongAgo(instantWithZone(askedAt), Date.now() - lead, longMs);
}

const instantWithZone = (stamp = "") =>
  /\d(Z|[+-]\d\d:?\d\d)$/i.test(stamp) ? Date.parse(stamp) : Number.NaN;

/**
 * Whether a paper has waited for hours, by the merchant's clock too: the device's may have been set since.
 * `leadThen`: how far ahead that was when the paper was made.
 */
export async function hasCertainlyWaited(madeAt: string, leadThen?: number): Promise<boolean> {
  const waited = Date.now() - Date.parse(madeAt);
  if (leadThen === undefined || !(waited >= PAPER_LONG_MS)) return false;
  const lead = await readClockLead();
  return lead !== undefined && waited - (lead - leadThen) >= PAPER_LONG_MS;
}

/** All that waits comes at once, and is worth one question. */
const REUSE_MS = 10_000;

const readOrders = askOnce(askForOrders, REUSE_MS);

/** Asked anew, since the clock may have been set after the last answer. Whatever the merchant says has his time. */
const readClockLead = askOnce(async () => {
  const body = { branchId: getBranchId() };
  const answer = await requestWithTimeout(
    (signal) => apiPost(ApiPath.checkBranch, body, { signal }),
    ANSWER_MS,
  ).catch(() => null);
  return answer?.headers.has("Date") ? getClockLead() : undefined;
}, REUSE_MS);

/** Nothing where either list is missing: an unpaid order may be a paid one. */
async function askForOrders() {
  // Without a token, as after an offline sign-in, the question would end the session.
  const answers = getSessionToken() && Promise.all([pullServerHistory(500), pullActiveOrders()]);
  const [paid, active] = (await answers) || [];
  return paid?.ok && active?.ok
    ? { paid: paid.data, active: active.data }
    : { paid: [], active: [] };
}
