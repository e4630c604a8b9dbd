import { rejected } from "../../backend/api/merchantLane";
import { deliveryApi } from "../../backend/api/olderRoutes";
import { judge } from "../../backend/api/verdict";
import { tr } from "../../base/i18n/lookup";
import { firstNonNull, readRecord, readText } from "../../base/reading";
import { getTerminal } from "../../session/binding";

/** What the delivery service says of an order, in a line. */
export function findDelivery(orderNo: string): Promise<string> {
  return askService("search-ongoing", orderNo, {});
}

/** Sends a courier as soon as there is one. */
export function scheduleDelivery(orderNo: string): Promise<string> {
  return askService("schedule-order", orderNo, { schedule: "Segera" });
}

/** Nothing is queued: whoever isn't told "OK" has to ask again, or no courier comes. */
async function askService(
  operation: "search-ongoing" | "schedule-order",
  orderNo: string,
  details: object,
): Promise<string> {
  const body = { orderNo, branchId: getTerminal().branchId, ...details };
  const answer = judge(await deliveryApi(operation, body));
  if (answer.is === "silent") return tr("dlv_unheard");
  if (answer.is === "refused") return rejected(answer.status, answer.body).message;
  const found = readRecord(answer.data);
  const state = operation === "search-ongoing" && readText(firstNonNull(found, "status", "state"));
  return `${tr("dlv_title")}: ${orderNo} - ${state || "OK"}`;
}
