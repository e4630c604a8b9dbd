import { whatCounts } from "../../base/whatCounts";
import type { ReceiptParams } from "../orders/params";
import { readCharges } from "../sales/billRecords";
import { loadSaleToVoid } from "../voids/saleToVoid";
import { listTaken, planVoid, type SaleToVoid } from "../voids/voidPlan";
import { planBack, type WayBack } from "../voids/waysBack";
import type { HistoryTxn } from "./historyTxn";

/**
 * Creates the receipt for the void of a whole sale, with the refund of each dish. Call it before
 * the sale is voided.
 */
export async function voidReceiptParams(txn: HistoryTxn, reason: string): Promise<ReceiptParams> {
  const { no, orderId, payment, owed } = txn;
  const sale = (txn.isForeign ? null : await loadSaleToVoid(no).catch(() => null)) ?? listed(txn);
  const plan = planVoid(sale);
  // If only a part of the sale was paid, no more than that is refunded.
  const total = owed ? plan.refund : plan.removed;
  const voidLines = listTaken(sale, { ...plan, removed: total });
  const back = backOnPaper(planBack(sale, plan));
  return {
    no,
    ...whatCounts({ orderId }),
    total,
    method: payment,
    ...back,
    voidLines,
    reason,
    voided: true,
  };
}

/** Turns the refunds of a void into negative payments for its receipt. */
export function backOnPaper(back: readonly WayBack[]): Pick<ReceiptParams, "paidWith"> {
  const paidWith = back.map((way) => ({ ...way, amount: -way.amount }));
  return paidWith.length > 0 ? { paidWith } : {};
}

/** Creates the sale from the history's entry, because it isn't stored on this device. */
function listed({ no, items, total, payment }: HistoryTxn): SaleToVoid {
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
