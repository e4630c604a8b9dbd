import { isUnsent, listOutbox } from "../../backend/outbox/outbox";
import type { OutboxItem } from "../../backend/outbox/outboxItem";
import { isSale, salesNumOf } from "../../backend/outbox/owedSales";
import { KR_OP_SETTLE } from "../orders/orderOperations";
import { VOUCHER_RELEASE } from "../sales/voucherReturns";

/** What the backend must still hear of a sale. */

const listWaiting = (salesNum: string) =>
  listOutbox().filter((item) => isUnsent(item) && salesNumOf(item.payload) === salesNum.trim());

/** The sale itself, or its payment. */
export function isSaleWaiting(salesNum: string): boolean {
  return listWaiting(salesNum).some((item) => isSale(item) || item.payload.op === KR_OP_SETTLE);
}

/** Another correction: sent before it, a later one would be undone by it. */
export function isChangeWaiting(salesNum: string, exceptId: string): boolean {
  return listWaiting(salesNum).some(
    ({ id, kind, payload }) => kind === "order" && payload.action && id !== exceptId,
  );
}

/** That the merchant's order was taken back. */
export function findWaitingVoid(salesNum: string): OutboxItem | undefined {
  return listWaiting(salesNum).find(({ payload }) => payload.ofVoid === true);
}

export const listWaitingReleases = (salesNum: string): OutboxItem[] =>
  listWaiting(salesNum).filter(({ payload }) => payload.kind === VOUCHER_RELEASE);
