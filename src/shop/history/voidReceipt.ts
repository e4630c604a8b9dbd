import { withoutEmptyFields } from "../../base/withoutEmptyFields";
import type { ReceiptParams } from "../orders/params";
import { readCharges } from "../sales/guestsAndCharges";
import { planRefunds, type RefundPart } from "../voids/refunds";
import { loadSaleToVoid } from "../voids/saleToVoid";
import { listVoidedLines, planVoid, type SaleToVoid } from "../voids/voidPlan";
import type { HistoryTxn } from "./historyTxn";

/**
 * Creates the receipt for the void of a whole sale, with the refund of each dish. Call it before
 * the sale is voided.
 */
export async function voidReceiptParams(txn: HistoryTxn, reason: string): Promise<ReceiptParams> {
  const { no, orderId, payment, owed } = txn;
  const sale =
    (txn.isForeign ? null : await loadSaleToVoid(no).catch(() => null)) ?? saleFromHistory(txn);
  const plan = planVoid(sale);
  // If only a part of the sale was paid, no more than that is refunded.
  const total = owed ? plan.refund : plan.removed;
  const voidLines = listVoidedLines(sale, { ...plan, removed: total });
  const refunds = toRefundPayments(planRefunds(sale, plan));
  return {
    no,
    ...withoutEmptyFields({ orderId }),
    total,
    method: payment,
    ...refunds,
    voidLines,
    reason,
    voided: true,
  };
}

/** Turns the refunds of a void into negative payments for its receipt. */
export function toRefundPayments(refunds: readonly RefundPart[]): Pick<ReceiptParams, "paidWith"> {
  const paidWith = refunds.map((refund) => ({ ...refund, amount: -refund.amount }));
  return paidWith.length > 0 ? { paidWith } : {};
}

/**
 * Creates the sale from the history's entry, for a sale that isn't stored on this device or can't
 * be read.
 */
function saleFromHistory({ no, items, total, payment }: HistoryTxn): SaleToVoid {
  const lines = items.map(({ name, qty, price }) => ({
    id: name,
    menuId: null,
    menuName: name,
    discount: 0,
    qty,
    price,
    subtotal: qty * price,
  }));
  return {
    salesNum: no,
    status: "paid",
    branchId: "",
    table: "",
    lines,
    total,
    charges: readCharges({}),
    paid: total,
    tenders: [{ method: payment, amount: total }],
    visits: 1,
    voucherCode: "",
    deposits: [],
  };
}
