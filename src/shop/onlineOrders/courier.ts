import { classifyAnswer } from "../../backend/api/classifyAnswer";
import { rejectedFailure } from "../../backend/api/merchantRequest";
import { deliveryApi } from "../../backend/api/olderRoutes";
import { tr } from "../../base/i18n/lookup";
import { firstNonNull, readRecord, readText } from "../../base/reading";
import { getTerminal } from "../../session/binding";

/** Asks the delivery service for the state of an order. Returns a message for the user. */
export function describeDelivery(orderNo: string): Promise<string> {
  return callDeliveryService("search-ongoing", orderNo, {});
}

/** Orders a courier who comes as soon as possible. Returns a message for the user. */
export function orderCourier(orderNo: string): Promise<string> {
  return callDeliveryService("schedule-order", orderNo, { schedule: "Segera" });
}

/**
 * Sends a request to the delivery service, and returns a message for the user. A failed request
 * isn't queued: the user has to try again.
 */
async function callDeliveryService(
  operation: "search-ongoing" | "schedule-order",
  orderNo: string,
  details: object,
): Promise<string> {
  const body = { orderNo, branchId: getTerminal().branchId, ...details };
  const answer = classifyAnswer(await deliveryApi(operation, body));
  if (answer.is === "silent") return tr("dlv_unheard");
  if (answer.is === "refused") return rejectedFailure(answer.status, answer.body).message;
  const found = readRecord(answer.data);
  const state = operation === "search-ongoing" && readText(firstNonNull(found, "status", "state"));
  return `${tr("dlv_title")}: ${orderNo} - ${state || "OK"}`;
}
