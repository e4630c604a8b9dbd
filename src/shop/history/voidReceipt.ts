import { whatCounts } from "../../base/whatCounts";
import type { ReceiptParams } from "../orders/params";
import { readCharges } from "../sales/billRecords";
import { loadSaleToVoid } from "../voids/saleToVoid";
import { listTaken, planVoid, type SaleToVoid } from "../voids/voidPlan";
import { planBack, type WayBack } from "../voids/waysBack";
import type { HistoryTxn } from "./historyTxn";

/** What is given back of a sale, dish by dish. To be asked before it is voided. */
export async function voidReceiptParams(txn: HistoryTxn, reason: string): Promise<ReceiptParams> {
  const { no, orderId, payment, owed } = txn;
  const sale = (txn.isForeign ? null : await loadSaleToVoid(no).catch(() => null)) ?? listed(txn);
  const plan = planVoid(sale);
  // Of a sale that was paid in part, no more than that.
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

/** The ways by which the money of a void goes back. */
export function backOnPaper(back: readonly WayBack[]): Pick<ReceiptParams, "paidWith"> {
  const paidWith = back.map((way) => ({ ...way, amount: -way.amount }));
  return paidWith.length > 0 ? { paidWith } : {};
}

/** A sale of which only the history's entry is known. */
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
