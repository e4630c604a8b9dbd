import { type PayloadItem, type SalePayload, saleEntryId } from "../../backend/outbox/entries";
import { enqueueSync } from "../../backend/outbox/outbox";
import { logIfItFails } from "../../base/failures";
import { roundHalfUp } from "../../base/rounding";
import { type CartLine, lineSubtotal } from "./cartLine";
import { chargesForOutbox, customerForOutbox } from "./guestsAndCharges";
import type { SaleInput, SalePaymentEntry } from "./saleInput";
import { normalizeMethod, normalizeSalesMode } from "./saleNames";
import { usedVoucherCode } from "./usedVoucher";

/**
 * Builds the payload of a sale's outbox entry. The push builds the request for the backend from it
 * (`sync/push/mapping/sale.ts`).
 */
export function buildSalePayload(sale: SaleInput): SalePayload {
  const { salesNum, clientId, cash, change, ongkir = 0, ongkirCut = 0 } = sale;
  const items = sale.items ?? [];
  const method = normalizeMethod(sale.method);
  const total = roundHalfUp(sale.grandTotal);
  const whole = total > 0 ? [{ method, amount: total }] : [];
  const tip = roundHalfUp(sale.tipTotal ?? 0);
  const voucherCode = usedVoucherCode(sale);
  const mode = sale.mode && normalizeSalesMode(sale.mode);
  return {
    method,
    ...(salesNum && { salesNum, displayNo: salesNum }),
    ...(clientId && { clientId, client_id: clientId }),
    total,
    subtotal: roundHalfUp(sale.subtotal ?? sum(items.map(lineSubtotal))),
    discountTotal: roundHalfUp(sale.discountTotal ?? 0),
    ...chargesForOutbox(sale),
    ...(tip > 0 && { tipAmount: tip }),
    grandTotal: total,
    ...(items.length > 0 && { items: items.map(toItem) }),
    payments: sale.payments?.length ? sale.payments.map(toPayment) : whole,
    ...(cash !== undefined && { cash: roundHalfUp(cash) }),
    ...(change !== undefined && { change: roundHalfUp(change) }),
    ...(voucherCode && { voucherCode }),
    ...(sale.approvalCode && { approvalCode: sale.approvalCode }),
    ...(sale.approvedBy && { approvedBy: sale.approvedBy }),
    ...(sale.proofUrl && { proofUrl: sale.proofUrl }),
    ...customerForOutbox(sale),
    ...(sale.tableId && { tableId: sale.tableId }),
    ...(mode && { mode, salesMode: mode }),
    ...(ongkir > 0 && { ongkir: roundHalfUp(ongkir) }),
    ...(ongkirCut > 0 && { ongkirCut: roundHalfUp(ongkirCut) }),
    ts: new Date().toISOString(),
  };
}

const sum = (amounts: number[]) => amounts.reduce((total, amount) => total + amount, 0);

function toItem(line: CartLine): PayloadItem {
  const { id, name, qty, basePrice, discount = 0, modifiers = [], note } = line;
  return {
    menuId: id,
    name,
    qty,
    price: roundHalfUp(basePrice),
    discount: roundHalfUp(discount),
    modifiers: modifiers.map(({ name, price }) => ({ name, price: roundHalfUp(price) })),
    ...(note && { note }),
  };
}

function toPayment({ method, amount, approvalCode, voucherCode }: SalePaymentEntry) {
  return {
    method: normalizeMethod(method),
    amount: roundHalfUp(amount),
    ...(approvalCode && { approvalCode }),
    ...(voucherCode && { voucherCode }),
  };
}

/**
 * Queues a saved sale for the backend. Never throws. A sale with a client id isn't queued twice,
 * even after a restart, because the queue key comes from that id.
 */
export function recordSale(sale: SaleInput): void {
  const key = sale.clientId && saleEntryId(sale.clientId);
  logIfItFails("queue a sale", () => enqueueSync("order", buildSalePayload(sale), key));
}
