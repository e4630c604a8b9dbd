import { isUnsent, listOutbox } from "../../backend/outbox/outbox";
import { settlementItemId } from "../../backend/outbox/owedSales";
import { KR_OP_SETTLE, type MerchantOpPayload } from "../orders/orderOperations";
import { type BackendMethod, mapPayMethodToBe } from "../payment/backendMethod";
import type { SalePaymentEntry } from "./saleInput";

type PaidSale = {
  salesNum: string;
  clientId: string | null;
  /** The backend's order, once it has one. */
  serverId: number | null;
  total: number;
};

/**
 * What the backend is told when the last share of a bill is paid; null when there is nothing to tell.
 * An order that the backend doesn't have yet is settled by the push, after it has created it.
 */
export function settlementOf(
  { salesNum, clientId, serverId, total }: PaidSale,
  payments: readonly SalePaymentEntry[],
  known: { customerId?: number | null; cashSessionId: number | null },
): MerchantOpPayload | null {
  const method = methodOf(payments);
  if (!method || !serverId || !clientId || total <= 0 || isSettling(salesNum)) return null;
  const { customerId, cashSessionId } = known;
  return {
    op: KR_OP_SETTLE,
    serverId,
    method,
    amountPaid: total,
    ...(customerId && { customerId }),
    ...(cashSessionId && { cashSessionId }),
    clientId,
    salesNum,
    at: new Date().toISOString(),
  };
}

/** null when the backend has no name for one of them: it can't book such a payment. */
function methodOf(payments: readonly SalePaymentEntry[]): BackendMethod | null {
  const methods = new Set(payments.map(({ method }) => mapPayMethodToBe(method)));
  if (methods.has(null)) return null;
  const [method = null] = methods;
  return methods.size > 1 ? "SPLIT" : method;
}

function isSettling(salesNum: string): boolean {
  const key = settlementItemId(salesNum);
  return listOutbox().some(
    (item) =>
      item.id === key ||
      (isUnsent(item) && item.payload.op === KR_OP_SETTLE && item.payload.salesNum === salesNum),
  );
}
