import { ApiPath, fillPath } from "../../../backend/api/apiPath";
import {
  KR_OP_CANCEL,
  KR_OP_MOVE_TABLE,
  KR_OP_REFUND,
  KR_OP_RESV_CANCEL,
  KR_OP_SETTLE,
  KR_OP_STATUS,
  KR_OP_VOID,
  type MerchantOpPayload,
} from "../../../backend/outbox/entries";
import type { OutboxItem } from "../../../backend/outbox/outboxItem";
import {
  firstNonNull,
  type JsonRecord,
  readCount,
  readId,
  readList,
  readText,
  readWhole,
} from "../../../base/reading";
import { paymentBody } from "../../../shop/orders/merchantOrders";
import { BACKEND_METHODS, type MethodAmount } from "../../../shop/sales/backendMethod";
import { ALLOWED_BE_TRANSITIONS } from "../../../shop/sales/orderOperations";

/** The request that sends a queued operation to the backend. */
export type OperationRequest = {
  verb?: "POST" | "PUT";
  path: string;
  body: JsonRecord;
  idempotencyKey: string;
};

/**
 * Builds the request for a queued operation on an order or reservation that the backend has.
 * Returns null for any other entry, and `blocked` with the reason if the operation can't be sent.
 * `pin`: a supervisor's PIN, which is stored apart from the entry. It is only sent with a payment.
 */
export function krMerchantOp(
  { id, kind, payload }: OutboxItem,
  pin = "",
): OperationRequest | { blocked: string } | null {
  const op = readText(payload.op);
  if (kind !== "other" || !isMerchantOp(op)) return null;
  const orderId = readId(payload.serverId);
  if (!orderId) return { blocked: "posWire: tanpa id order server (BLOCKED, bukan kirim buta)" };
  const request = {
    path: fillPath(PATHS[op], { id: String(orderId) }),
    body: toTextField("reason", payload.reason),
    idempotencyKey: id,
  };
  switch (payload.op) {
    case KR_OP_SETTLE:
      return toSettlementRequest(orderId, payload, pin, request);
    case KR_OP_REFUND: {
      // Without an amount, the backend refunds the whole payment. So an amount that is 0 or can't
      // be read must not be left out.
      const amount = payload.amount == null ? undefined : readWhole(payload.amount);
      if (amount !== undefined && amount < 1)
        return { blocked: "posWire: refund butuh nominal > 0" };
      const body = { orderId, ...request.body, ...(amount && { amount }), idempotencyKey: id };
      return { ...request, body };
    }
    case KR_OP_RESV_CANCEL:
      return { ...request, verb: "PUT" };
    case KR_OP_STATUS: {
      const status = readText(payload.target).trim().toUpperCase();
      if (status === "CANCELLED" || !Object.hasOwn(ALLOWED_BE_TRANSITIONS, status)) {
        return { blocked: `posWire: target status invalid (${status || "?"})` };
      }
      const body = { status, ...toTextField("note", payload.note || payload.reason) };
      return { ...request, verb: "PUT", body };
    }
    case KR_OP_MOVE_TABLE: {
      const tableNumber = readText(payload.to || payload.tableNumber)
        .trim()
        .slice(0, 20);
      if (!tableNumber) return { blocked: "posWire: move-table butuh meja tujuan" };
      // The same order may be moved again, so each move needs its own key.
      const idempotencyKey = `${id}:move:${tableNumber}`;
      return { ...request, body: { tableNumber }, idempotencyKey };
    }
    default:
      return request;
  }
}

const PATHS: Readonly<Record<MerchantOpPayload["op"], string>> = {
  [KR_OP_SETTLE]: ApiPath.merchantPosPayment,
  [KR_OP_REFUND]: ApiPath.merchantPosRefund,
  [KR_OP_CANCEL]: ApiPath.merchantOrderCancel,
  [KR_OP_VOID]: ApiPath.merchantOrderVoid,
  [KR_OP_RESV_CANCEL]: ApiPath.merchantResvCancel,
  [KR_OP_STATUS]: ApiPath.merchantOrderStatus,
  [KR_OP_MOVE_TABLE]: ApiPath.merchantOrderMoveTable,
};

const isMerchantOp = (op: string): op is keyof typeof PATHS => Object.hasOwn(PATHS, op);

function toSettlementRequest(
  orderId: number,
  payload: JsonRecord,
  pin: string,
  request: OperationRequest,
): OperationRequest | { blocked: string } {
  const paymentMethod = readText(payload.method).trim().toUpperCase();
  const amount = firstNonNull(payload, "amountPaid", "amount");
  const amountPaid = readCount(amount);
  const voucherCode = readText(payload.voucherCode).slice(0, 64);
  // 0 is allowed, because discounts or a voucher may cover the whole bill. An amount that can't be
  // read isn't.
  const isPaid = amountPaid > 0 || amount === 0;
  if (!BACKEND_METHODS.some((method) => method === paymentMethod) || !isPaid) {
    return { blocked: "posWire: settle butuh method enum BE + nominal > 0" };
  }
  const { changeAmount } = payload;
  const payments = readList(payload.payments) as MethodAmount[];
  return {
    ...request,
    body: paymentBody({
      serverId: orderId,
      method: paymentMethod,
      payments: payments.length > 0 ? payments : undefined,
      amountPaid,
      changeAmount: changeAmount === undefined ? undefined : readWhole(changeAmount),
      tipAmount: readWhole(payload.tipAmount),
      voucherCode,
      customerId: readId(payload.customerId),
      cashSessionId: readCount(payload.cashSessionId),
      pin: (pin || readText(payload.pin)).trim().slice(0, 128),
      proofUrl: readText(payload.proofUrl),
    }),
    // The same key as for a payment that was sent directly, so that it is booked only once.
    idempotencyKey: readText(payload.clientId).trim() || request.idempotencyKey,
  };
}

/**
 * Returns the field with as much text as the backend accepts. Returns nothing if the text is empty.
 */
function toTextField(name: string, value: unknown): JsonRecord {
  const text = readText(value).trim().slice(0, 500);
  return text ? { [name]: text } : {};
}
