import { isOpeningOwed } from "../../backend/outbox/drawerLine";
import {
  KR_OP_SETTLE,
  type MerchantOpPayload,
  salesNumOf,
  settlementItemId,
} from "../../backend/outbox/entries";
import { listOutbox } from "../../backend/outbox/outbox";
import type { OutboxItem } from "../../backend/outbox/outboxItem";
import { keepOwedItem } from "../../backend/outbox/owedItems";
import { findWaiting } from "../../backend/outbox/waiting";
import { getDb, type Statements } from "../../base/db/database";
import { noteFailure } from "../../base/failures";
import { readCount, readId } from "../../base/reading";
import { describePaid, type PaidWith } from "./backendMethod";
import { readProofUrl } from "./orderOperations";
import { listPayments, readKeptProof } from "./salePayments";
import { readStoredSale } from "./storedOrder";
import { usedVoucherCode } from "./usedVoucher";

/** A sale that is paid in full. */
type PaidSale = {
  salesNum: string;
  /** The backend's order; null while it has none. */
  serverId: number | null;
  /** How the payment that closed it was made. */
  method: string;
  /** All payments of the sale, those of earlier guests too. */
  payments?: readonly PaidWith[];
  amountPaid: number;
  tipAmount?: number;
  voucherCode?: string;
  customerId?: number | null;
  cashSessionId?: number | null;
  /** The backend keeps one picture for a sale. */
  proofUrl?: string | null;
  clientId?: string | null;
};

export type Settlement = Extract<MerchantOpPayload, { op: typeof KR_OP_SETTLE }> & {
  serverId: number;
};

/**
 * What the backend is told of the payment of a sale; null when there is nothing to tell. An order that it
 * doesn't have yet is settled by the push, after it has created it.
 */
export function settlementOf(sale: PaidSale): Settlement | null {
  const { salesNum, serverId, amountPaid, tipAmount = 0, customerId, cashSessionId } = sale;
  const paid = settledAs(sale);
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

/** How a sale was paid, in the backend's words; null when it isn't settled there. */
export function settledAs({
  method,
  payments,
  amountPaid,
}: Pick<PaidSale, "method" | "payments" | "amountPaid">) {
  if (amountPaid > 0) return describePaid(method, payments);
  // Discounts or a voucher have covered all of it: no drawer gets anything, but the order is done with.
  return amountPaid === 0 ? ({ method: "CASH_ON_COUNTER" } as const) : null;
}

/** What the device keeps elsewhere, where the sale's rows can't tell. */
type Known = { clientId?: string | null; cashSessionId?: number | null };

/** The payment of a stored sale as it now stands, whoever tells of it; null when there is nothing to tell. */
export async function readSettlement(
  salesNum: string,
  on: Statements,
  known: Known = {},
): Promise<Settlement | null> {
  const head = await on.queryFirst<
    Record<"status" | "onlineOrderId" | "paymentMethod", string | null>
  >("SELECT status, onlineOrderId, paymentMethod FROM tr_saleshead WHERE salesNum = ?", [salesNum]);
  if (head?.status !== "paid") return null;
  const sale = await readStoredSale(salesNum, on);
  return settlementOf({
    salesNum,
    serverId: readId(head.onlineOrderId),
    method: head.paymentMethod ?? "",
    payments: await listPayments(salesNum, on),
    amountPaid: readCount(sale.grandTotal),
    tipAmount: sale.tipTotal,
    voucherCode: usedVoucherCode(sale),
    customerId: readId(sale.customerId),
    cashSessionId: (await findDrawer(salesNum, on))?.sessionId ?? known.cashSessionId,
    proofUrl: await readKeptProof(salesNum, on),
    clientId: known.clientId || sale.clientId,
  });
}

type SaleDrawer = {
  shiftId: string;
  /** null while the backend hasn't opened it. */
  sessionId: number | null;
};

/** Where the money of a sale's last payment lies; null when it was taken in no shift of this device. */
export async function findDrawer(salesNum: string, on: Statements): Promise<SaleDrawer | null> {
  const find = on.queryFirst<{ shiftId: string; cashSessionId: string | null }>(
    `SELECT payment.shiftId, shift.cashSessionId FROM tr_salespayment AS payment
     JOIN tr_shiftlog AS shift ON shift.id = payment.shiftId
     WHERE salesNum = ? AND amount > 0 ORDER BY payment.createdAt DESC, payment.rowid DESC LIMIT 1`,
    [salesNum],
  );
  const shift = await find.catch(noteFailure("find a sale's drawer", null));
  return shift && { shiftId: shift.shiftId, sessionId: readId(shift.cashSessionId) || null };
}

/**
 * To be called before it is sent: its drawer may have become known since it was queued. false while that is still to be
 * opened, since the money would lie in none.
 */
export async function putInDrawer(item: OutboxItem): Promise<boolean> {
  const { payload } = item;
  if (payload.cashSessionId) return true;
  const drawer = await findDrawer(salesNumOf(payload), getDb());
  if (drawer?.sessionId) item.payload = { ...payload, cashSessionId: drawer.sessionId };
  else if (drawer) return !isOpeningOwed(drawer.shiftId);
  return true;
}

/**
 * To be called inside the transaction in which nothing is left to pay of a stored sale. What it gives is to be
 * queued once that is certain; null when the push does it, or when it has been done.
 */
export async function oweSettlement(
  salesNum: string,
  tx: Statements,
  known?: Known,
): Promise<Settlement | null> {
  const settlement = isSettling(salesNum) ? null : await readSettlement(salesNum, tx, known);
  if (!settlement?.clientId) return null;
  const id = settlementItemId(salesNum);
  await keepOwedItem({ id, kind: "other", payload: settlement }, tx);
  return settlement;
}

function isSettling(salesNum: string): boolean {
  const isKnown = listOutbox().some(({ id }) => id === settlementItemId(salesNum));
  return isKnown || findWaiting(KR_OP_SETTLE, { salesNum }).length > 0;
}
