import { ApiPath } from "../../backend/api/apiPath";
import { requestWithShortTimeout, type WireResult } from "../../backend/api/requestResult";
import { KR_OP_CANCEL, KR_OP_STATUS } from "../../backend/outbox/entries";
import { enqueueOutbox, enqueueSync, removeOutboxItem } from "../../backend/outbox/outbox";
import { findUnsentItems } from "../../backend/outbox/unsentItems";
import { logAndReturn } from "../../base/failures";
import { uuidv7 } from "../../base/ids";
import { createListeners } from "../../base/listeners";
import { runInOrder } from "../../base/runInOrder";
import { cancelMerchantOrder } from "../orders/merchantOrders";
import { reportOrderStatus } from "../orders/reportStatus";
import type { OnlineOrderRow, OnlineOrderStatus } from "./onlineOrder";

/** The cashier's decision about an order: accepted, completed or rejected. */
export type OrderDecision = Exclude<OnlineOrderStatus, "Baru">;

type DecisionResult = {
  /** The backend has refused the decision, so the order keeps its old status. */
  isTakenBack: boolean;
  /** The backend's message after a refusal; may be empty. */
  message: string;
};

const decisionListeners =
  createListeners<[{ id: string; status: OrderDecision; reason?: string }]>();

/** Calls the listener with each decision, before it is sent to the backend. */
export const onQelStatusChange = decisionListeners.subscribe;

/**
 * Sends the cashier's decision to the backend. Without an answer, the decision is queued. It is
 * removed from the queue if the cashier makes a contrary decision before it is sent.
 */
export async function sendOrderDecision(
  order: OnlineOrderRow,
  status: OrderDecision,
  reason?: string,
): Promise<DecisionResult> {
  const { id, code, serverId, serverStatus: known } = order;
  decisionListeners.notify({ id, status, ...(reason && { reason }) });
  // Sends the decisions about one order one after another. If "completed" overtook "accepted", the
  // backend would refuse it.
  return runInOrder(`online order ${id}`, async () => {
    for (const opposite of findContraryDecisions(order, status)) removeOutboxItem(opposite.id);
    if (serverId === undefined) {
      return { isTakenBack: !(await persistQelStatus(code, status, reason)), message: "" };
    }
    const result =
      status === "Batal"
        ? await cancelOrder(order, serverId, reason)
        : await reportOrderStatus({ serverId, status, known, salesNum: id, onlineNo: code });
    if (result.ok || result.reason !== "rejected") return { isTakenBack: false, message: "" };
    return { isTakenBack: true, message: result.message };
  });
}

/**
 * Finds the queued decisions that contradict the new one. The next push would send them after it,
 * and so undo the new one.
 */
function findContraryDecisions(
  { code, serverId }: OnlineOrderRow,
  status: OrderDecision,
): { id: string }[] {
  const isRejection = status === "Batal";
  if (serverId === undefined) {
    return findUnsentItems("order-change", { salesNum: code }).filter(
      ({ payload: { action } }) =>
        action.startsWith("qel-") && (action === ACTIONS.Batal) !== isRejection,
    );
  }
  return isRejection
    ? findUnsentItems(KR_OP_STATUS, { serverId })
    : findUnsentItems(KR_OP_CANCEL, { serverId }).filter(({ payload }) => !payload.ofVoid);
}

async function cancelOrder(
  { id: salesNum, code: awaitedNo }: OnlineOrderRow,
  serverId: number,
  reason?: string,
): Promise<WireResult<unknown>> {
  const result = await cancelMerchantOrder(serverId, reason);
  if (!result.ok && result.reason !== "rejected") {
    const at = new Date().toISOString();
    enqueueSync("other", { op: KR_OP_CANCEL, serverId, reason, salesNum, at, awaitedNo });
  }
  return result;
}

/**
 * Sends a decision about an order that the backend only knows by its number. Without an answer it
 * is queued. Returns false if the backend has refused.
 */
export async function persistQelStatus(
  no: string,
  status: OrderDecision,
  reason?: string,
): Promise<boolean> {
  const client_id = uuidv7();
  const action = ACTIONS[status];
  const change = { action, no, status, client_id, ...(reason && { reason }) };
  const answer = await requestWithShortTimeout(ApiPath.pushOrderFinish, { body: change });
  if (answer.is !== "silent") return answer.is === "taken";
  await enqueueOutbox("tr_saleshead", no, "update").catch(
    logAndReturn("queue a decision on an order"),
  );
  enqueueSync("order", { ...change, salesNum: no }, client_id);
  return true;
}

const ACTIONS = {
  Diproses: "qel-accept",
  Selesai: "qel-done",
  Batal: "qel-reject",
} as const satisfies Record<OrderDecision, string>;
