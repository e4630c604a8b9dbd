import { isAskedLive, keepFromPush } from "../../backend/outbox/askedLive";
import { KR_OP_CANCEL, KR_OP_REFUND, KR_OP_VOID, salesNumOf } from "../../backend/outbox/entries";
import type { OutboxItem } from "../../backend/outbox/outboxItem";
import { isBehindNews } from "../../backend/outbox/saleLine";
import { findWaiting } from "../../backend/outbox/waiting";
import { type AskForPin, findOrder, findWaitingVoid, takeOrderBack } from "./merchantOrder";

/**
 * Whether the merchant hasn't taken the void of a sale. While he is being asked about it, that is open, and
 * `onBackendAsked` tells when it no longer is.
 */
export function isVoidUntold(salesNum: string, orderId?: number): boolean {
  const item = findWaitingVoid(salesNum, orderId);
  return item !== undefined && !isAskedLive(item.id);
}

/** The sales of which the merchant hasn't taken every void yet: until then his drawer holds more than this one. */
export async function listSalesWithUntoldVoids(): Promise<string[]> {
  const orders = findWaiting([KR_OP_CANCEL, KR_OP_VOID, KR_OP_REFUND], { ofVoid: true });
  const untold = new Set(listNumbers(orders));
  const changes = findWaiting("order-change", { action: "void" });
  const ofDishes = changes.filter(({ payload }) => "voidLines" in payload);
  for (const salesNum of listNumbers(ofDishes)) untold.add(salesNum);
  // With his order, he has taken back the whole sale, whatever else he must hear of it.
  for (const salesNum of listNumbers(changes)) {
    if (!untold.has(salesNum) && !(await findOrder(salesNum))) untold.add(salesNum);
  }
  return [...untold];
}

const listNumbers = (items: readonly OutboxItem[]) =>
  items.filter(({ id }) => !isAskedLive(id)).map(({ payload }) => salesNumOf(payload));

/** As it stands here: void, also while the merchant still has it as paid. */
export function asTakenBack<Sale extends { no: string; orderId?: number; status: string }>(
  sale: Sale,
): Sale {
  return findWaitingVoid(sale.no, sale.orderId) ? { ...sale, status: "Void" } : sale;
}

/** Asks for it again at once, and gives whether the merchant has taken it now. Never rejects. */
export async function tellVoidAgain(
  salesNum: string,
  promptPin: AskForPin,
  orderId?: number,
): Promise<boolean> {
  const item = findWaitingVoid(salesNum, orderId);
  if (!item) return true;
  if (isAskedLive(item.id) || isBehindNews(item)) return false;
  const leaveToPush = keepFromPush(item.id);
  try {
    return await takeOrderBack(item, promptPin);
  } catch {
    return false;
  } finally {
    leaveToPush();
  }
}
