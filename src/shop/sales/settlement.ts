import {
  KR_OP_SETTLE,
  type MerchantOpPayload,
  settlementItemId,
} from "../../backend/outbox/entries";
import { listOutbox } from "../../backend/outbox/outbox";
import { keepOwedItem } from "../../backend/outbox/owedItems";
import { findWaiting } from "../../backend/outbox/waiting";
import type { Statements } from "../../base/db/database";
import { describePaid, type PaidWith } from "./backendMethod";
import { readProofUrl } from "./orderOperations";
import { listPayments, readKeptProof } from "./salePayments";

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
  voucherCode,
}: Pick<PaidSale, "method" | "payments" | "amountPaid" | "voucherCode">) {
  if (amountPaid > 0) return describePaid(method, payments);
  // A voucher has covered all of it: no drawer gets anything, but order and voucher are done with.
  return amountPaid === 0 && voucherCode?.trim() ? ({ method: "CASH_ON_COUNTER" } as const) : null;
}

/**
 * To be called inside the transaction that pays the last of a stored sale. What it gives is to be queued
 * once that is certain; null when the push does it, or when it has been done.
 */
export async function oweSettlement(
  sale: Omit<PaidSale, "method" | "payments" | "proofUrl"> & { method?: string },
  tx: Statements,
): Promise<Settlement | null> {
  const { salesNum } = sale;
  if (!sale.clientId || isSettling(salesNum)) return null;
  const payments = await listPayments(salesNum, tx);
  const proofUrl = await readKeptProof(salesNum, tx);
  const method = sale.method ?? payments.at(-1)?.method ?? "";
  const settlement = settlementOf({ ...sale, method, payments, proofUrl });
  if (settlement) {
    const id = settlementItemId(salesNum);
    await keepOwedItem({ id, kind: "other", payload: settlement }, tx);
  }
  return settlement;
}

function isSettling(salesNum: string): boolean {
  const isKnown = listOutbox().some(({ id }) => id === settlementItemId(salesNum));
  return isKnown || findWaiting(KR_OP_SETTLE, { salesNum }).length > 0;
}
