import { isDrawerOpeningUnsent } from "../../backend/outbox/cashSendOrder";
import {
  KR_OP_SETTLE,
  type MerchantOpPayload,
  salesNumOf,
  settlementEntryId,
} from "../../backend/outbox/entries";
import { enqueueSync, listOutbox } from "../../backend/outbox/outbox";
import type { OutboxItem } from "../../backend/outbox/outboxItem";
import { storeEntry } from "../../backend/outbox/storedEntries";
import { findUnsentItems } from "../../backend/outbox/unsentItems";
import { getDb, run, type Statements, type Transaction } from "../../base/db/database";
import { logAndReturn } from "../../base/failures";
import { readCount, readId } from "../../base/reading";
import { type MethodAmount, toBackendPayments } from "./backendMethod";
import { readProofUrl } from "./orderOperations";
import { listPayments, readProofUrlOfSale } from "./salePayments";
import { readStoredSale } from "./storedOrder";
import { usedVoucherCode } from "./usedVoucher";

/**
 * A sale whose payment the backend gets. The sale is paid in full, or was voided after guests had
 * paid.
 */
type SaleToSettle = {
  salesNum: string;
  /** The id of the sale's order in the backend; null if this device doesn't have that id. */
  serverId: number | null;
  /** The sale's payment method. It is only used if `payments` names no method. */
  method: string;
  /**
   * All payments of the sale, including those of earlier guests. Refunds have a negative amount.
   */
  payments?: readonly MethodAmount[];
  amountPaid: number;
  tipAmount?: number;
  voucherCode?: string;
  customerId?: number | null;
  cashSessionId?: number | null;
  /** The address of the picture that proves the payment. The backend stores one for each sale. */
  proofUrl?: string | null;
  clientId?: string | null;
};

export type Settlement = Extract<MerchantOpPayload, { op: typeof KR_OP_SETTLE }> & {
  serverId: number;
  salesNum: string;
};

/**
 * Builds the message that tells the backend that a sale is paid. Returns null if the backend has no
 * name for its payment method. Also returns null if this device doesn't have the id of the
 * backend's order: the push reports the payment once it has created the order.
 */
export function buildSettlement(sale: SaleToSettle): Settlement | null {
  const { salesNum, serverId, amountPaid, tipAmount = 0, customerId, cashSessionId } = sale;
  const paid = toSettlementPayment(sale);
  if (!paid || !serverId) return null;
  const voucherCode = sale.voucherCode?.trim().slice(0, 64);
  const proofUrl = readProofUrl(sale.proofUrl);
  const clientId = sale.clientId?.trim();
  return {
    op: KR_OP_SETTLE,
    serverId,
    ...paid,
    amountPaid,
    ...(tipAmount > 0 && { tipAmount }),
    ...(voucherCode && { voucherCode }),
    ...(customerId && { customerId }),
    ...(cashSessionId && { cashSessionId }),
    ...(proofUrl && { proofUrl }),
    ...(clientId && { clientId }),
    salesNum,
    at: new Date().toISOString(),
  };
}

/**
 * The payment of a sale in the backend's terms. Returns null if the backend has no name for the
 * method; such a sale isn't settled there.
 */
export function toSettlementPayment({
  method,
  payments,
  amountPaid,
}: Pick<SaleToSettle, "method" | "payments" | "amountPaid">) {
  if (amountPaid > 0) return toBackendPayments(method, payments);
  // Discounts or a voucher cover the whole sale. Cash with an amount of 0 closes the order in the
  // backend without changing any drawer.
  return amountPaid === 0 ? ({ method: "CASH_ON_COUNTER" } as const) : null;
}

/**
 * Values from the caller that the sale's rows in the database may lack. The caller's `clientId`
 * overrides the stored one.
 */
type FallbackValues = { clientId?: string | null; cashSessionId?: number | null };

/**
 * Builds the settlement of a stored sale from its rows in the database. Returns null if the sale is
 * void or isn't fully paid, or if `buildSettlement` has nothing to send.
 */
export async function readSettlement(
  salesNum: string,
  on: Statements,
  fallback: FallbackValues = {},
): Promise<Settlement | null> {
  const head = await on.queryFirst<
    Record<"status" | "onlineOrderId" | "paymentMethod", string | null>
  >("SELECT status, onlineOrderId, paymentMethod FROM tr_saleshead WHERE salesNum = ?", [salesNum]);
  if (head?.status !== "paid") return null;
  const sale = await readStoredSale(salesNum, on);
  return buildSettlement({
    salesNum,
    serverId: readId(head.onlineOrderId),
    method: head.paymentMethod ?? "",
    payments: await listPayments(salesNum, on),
    amountPaid: readCount(sale.grandTotal),
    tipAmount: sale.tipTotal,
    voucherCode: usedVoucherCode(sale),
    customerId: readId(sale.customerId),
    cashSessionId: (await findDrawerOfSale(salesNum, on))?.sessionId ?? fallback.cashSessionId,
    proofUrl: await readProofUrlOfSale(salesNum, on),
    clientId: fallback.clientId || sale.clientId,
  });
}

type SaleDrawer = {
  shiftId: string;
  /**
   * The id of the drawer's cash session in the backend; null if this device doesn't have that id,
   * for example because the opening of the drawer is still queued.
   */
  sessionId: number | null;
};

/**
 * Finds the shift of this device in which guests last paid for a sale. Returns null if they haven't
 * paid in such a shift, or if the database can't be read.
 */
export async function findDrawerOfSale(
  salesNum: string,
  on: Statements,
): Promise<SaleDrawer | null> {
  const find = on.queryFirst<{ shiftId: string; cashSessionId: string | null }>(
    `SELECT payment.shiftId, shift.cashSessionId FROM tr_salespayment AS payment
     JOIN tr_shiftlog AS shift ON shift.id = payment.shiftId
     WHERE salesNum = ? AND amount > 0 ORDER BY payment.createdAt DESC, payment.rowid DESC LIMIT 1`,
    [salesNum],
  );
  const shift = await find.catch(logAndReturn("find a sale's drawer", null));
  return shift && { shiftId: shift.shiftId, sessionId: readId(shift.cashSessionId) || null };
}

/**
 * Adds the drawer's cash session to a queued payment, if the session is known. Call it right before
 * sending, because the backend may have opened the session after the payment was queued. Returns
 * false while the opening of the drawer is still queued. Don't send the payment then: the backend
 * would count its cash in no drawer.
 */
export async function attachCashSession(item: OutboxItem): Promise<boolean> {
  const { payload } = item;
  if (payload.cashSessionId) return true;
  const drawer = await findDrawerOfSale(salesNumOf(payload), getDb());
  if (drawer?.sessionId) item.payload = { ...payload, cashSessionId: drawer.sessionId };
  else if (drawer) return !isDrawerOpeningUnsent(drawer.shiftId);
  return true;
}

/**
 * Reports to the backend that a sale is paid, if it is fully paid now. Call it inside the
 * transaction that changes the sale: the settlement is queued once that has succeeded.
 */
export async function settleSale(
  salesNum: string,
  tx: Transaction,
  fallback?: FallbackValues,
): Promise<void> {
  const settlement = await storeSettlement(salesNum, tx, fallback);
  if (settlement) tx.afterCommit(() => queueSettlement(settlement));
}

export const queueSettlement = (settlement: Settlement): OutboxItem =>
  enqueueSync("other", settlement, settlementEntryId(settlement.salesNum));

/**
 * Stores the settlement of a fully paid sale, so that it isn't lost if the app ends. Only for a
 * settlement that must be queued later than `settleSale` does it. Returns null if there is nothing
 * to queue, for example because the settlement is queued already or the push will create it.
 */
export async function storeSettlement(
  salesNum: string,
  tx: Statements,
  fallback?: FallbackValues,
): Promise<Settlement | null> {
  const settlement = isSettlementQueued(salesNum)
    ? null
    : await readSettlement(salesNum, tx, fallback);
  if (!settlement?.clientId) return null;
  const id = settlementEntryId(salesNum);
  await storeEntry({ id, kind: "other", payload: settlement }, tx);
  return settlement;
}

/**
 * Stores the payment method that the backend has got with a payment, if the method of the sale was
 * corrected here. A pull compares the backend's method with it, so that it doesn't take a backend
 * that ignores corrections for another till's correction. Never rejects.
 */
export async function storeSettledMethod(salesNum: string, method: string): Promise<void> {
  const sql = `UPDATE tr_saleshead SET methodThere = ?
    WHERE salesNum = ? AND methodThere IS NOT NULL`;
  await run(sql, [method, salesNum]).catch(logAndReturn("store a settled payment method"));
}

function isSettlementQueued(salesNum: string): boolean {
  const isInOutbox = listOutbox().some(({ id }) => id === settlementEntryId(salesNum));
  return isInOutbox || findUnsentItems(KR_OP_SETTLE, { salesNum }).length > 0;
}
