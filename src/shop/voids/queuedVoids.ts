import { isBeingSentDirectly, lockForDirectSend } from "../../backend/outbox/directSends";
import { KR_OP_CANCEL, KR_OP_REFUND, KR_OP_VOID, salesNumOf } from "../../backend/outbox/entries";
import type { OutboxItem } from "../../backend/outbox/outboxItem";
import { mustFollowEarlierEntry } from "../../backend/outbox/sendOrder";
import { findUnsentItems } from "../../backend/outbox/unsentItems";
import {
  type AskForPin,
  findBackendOrderId,
  findQueuedVoid,
  voidBackendOrder,
} from "./voidBackendOrder";

/**
 * Whether a request to void the sale's order is queued for the backend. False while
 * `reportSaleChange` or `retryVoid` is sending it.
 */
export function isVoidQueued(salesNum: string, orderId?: number): boolean {
  const item = findQueuedVoid(salesNum, orderId);
  return item !== undefined && !isBeingSentDirectly(item.id);
}

/**
 * The numbers of the sales with a queued void that the backend doesn't have yet. Voids that are
 * being sent at this moment are left out. Until the backend has a void, it may expect more cash in
 * the drawer than this device.
 */
export async function listSalesWithQueuedVoids(): Promise<string[]> {
  const orders = findUnsentItems([KR_OP_CANCEL, KR_OP_VOID, KR_OP_REFUND], { ofVoid: true });
  const unsent = new Set(listSalesNums(orders));
  const changes = findUnsentItems("order-change", { action: "void" });
  const ofDishes = changes.filter(({ payload }) => "voidLines" in payload);
  for (const salesNum of listSalesNums(ofDishes)) unsent.add(salesNum);
  // For the backend, a whole sale is void once its order is void. So the sale isn't listed if the
  // backend has its order and no request to void that order is queued.
  for (const salesNum of listSalesNums(changes)) {
    if (!unsent.has(salesNum) && !(await findBackendOrderId(salesNum))) unsent.add(salesNum);
  }
  return [...unsent];
}

const listSalesNums = (items: readonly OutboxItem[]) =>
  items.filter(({ id }) => !isBeingSentDirectly(id)).map(({ payload }) => salesNumOf(payload));

/**
 * Gives the sale the status "Void" if its void is still queued. The backend may still list it as
 * paid.
 */
export function withQueuedVoid<Sale extends { no: string; orderId?: number; status: string }>(
  sale: Sale,
): Sale {
  return findQueuedVoid(sale.no, sale.orderId) ? { ...sale, status: "Void" } : sale;
}

/**
 * Tries again to send the queued void of a sale. Returns true if the backend has accepted it, or if
 * no void is queued any more. Never rejects.
 */
export async function retryVoid(
  salesNum: string,
  promptPin: AskForPin,
  orderId?: number,
): Promise<boolean> {
  const item = findQueuedVoid(salesNum, orderId);
  if (!item) return true;
  if (isBeingSentDirectly(item.id) || mustFollowEarlierEntry(item)) return false;
  const unlock = lockForDirectSend(item.id);
  try {
    return await voidBackendOrder(item, promptPin);
  } catch {
    return false;
  } finally {
    unlock();
  }
}
