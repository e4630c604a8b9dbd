import { type JsonRecord, readRecord, readText } from "../src/base/reading";
import type { ApiRequest } from "./http";
import type { Merchant } from "./merchant";
import type { DemoOrder } from "./orders";
import { type Answer, ok, type Route, type RouteRequest, refuse } from "./route";
import { hasOwnerRole } from "./staff";

/** Applies a request to its order and returns the answer. */
type OrderHandler = (
  order: DemoOrder,
  body: JsonRecord,
  merchant: Merchant,
  request: RouteRequest,
) => Answer;

/**
 * Makes a route handler that finds the order and changes it once for each idempotency key. A
 * refused request doesn't use up its key. So the till can send it again with the same key, this
 * time with a manager's PIN.
 */
export function createOrderHandler(change: OrderHandler): Route["handle"] {
  return (request, merchant) => {
    const body = readRecord(request.body);
    const id = readText(request.params.id ?? body.orderId);
    const order = merchant.orders.find((each) => String(each.id) === id);
    if (!order) return refuse(404, "ORDER_NOT_FOUND", "Order tidak ditemukan.");
    const earlier = findStoredAnswer(order, request);
    if (earlier) return earlier;
    const before = order.status;
    const answer = storeAnswer(order, request, change(order, body, merchant, request));
    if (order.source === "ONLINE" && order.status !== before) publishOrderStatus(order, merchant);
    return answer;
  };
}

/** Reports an online order's new status to all devices. */
function publishOrderStatus(
  { orderNumber, status, branchId }: DemoOrder,
  { events }: Merchant,
): void {
  const payload = { salesNum: orderNumber, status, branchId };
  events.publish({ type: "ORDER_STATUS", payload });
}

/** An order, or anything else that stores its answers to earlier requests. */
type AnswerStore = Pick<DemoOrder, "answers">;

/**
 * Returns the stored answer, with `replayed` set to true, if the same request was accepted before.
 */
export function findStoredAnswer(order: AnswerStore, request: RouteRequest): Answer | undefined {
  const earlier = order.answers.get(answerKeyOf(request));
  return earlier ? ok({ ...readRecord(earlier), replayed: true }) : undefined;
}

/**
 * Stores the answer under the request's idempotency key, if it is no refusal. Returns the answer.
 */
export function storeAnswer(order: AnswerStore, request: RouteRequest, answer: Answer): Answer {
  const answerKey = answerKeyOf(request);
  if (answerKey && "data" in answer) order.answers.set(answerKey, answer.data);
  return answer;
}

function answerKeyOf(request: RouteRequest): string {
  const key = idempotencyKeyOf(request);
  return key && `${request.path} ${key}`;
}

export function idempotencyKeyOf({ headers, body }: ApiRequest): string {
  return readText(headers["idempotency-key"] ?? readRecord(body).idempotencyKey);
}

/**
 * Checks an owner's PIN, for what cashiers can't do alone. Returns a refusal if it is missing or
 * wrong.
 */
export function checkOwnerPin(pin: unknown, { staff }: Merchant): Answer | undefined {
  if (!pin) return refuse(403, "PIN_REQUIRED", "PIN manajer diperlukan.");
  const isOwnerPin = staff.some((each) => hasOwnerRole(each) && each.pin === pin);
  return isOwnerPin ? undefined : refuse(403, "SUPERVISOR_PIN_INVALID", "PIN manajer salah.");
}

export function refuseIfClosed({ status, paymentStatus }: DemoOrder): Answer | undefined {
  const isClosed = status === "CANCELLED" || paymentStatus === "REFUNDED";
  return isClosed ? refuse(409, "ORDER_CLOSED", "Order sudah ditutup.") : undefined;
}
