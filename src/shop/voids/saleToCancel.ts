import { getDb } from "../../base/db/database";
import { whatCounts } from "../../base/whatCounts";
import type { PayParams } from "../orders/params";
import { provideTillSettings } from "../orders/tillSettings";
import { getGroupPaid } from "../sales/groupPaid";
import { readStoredSale } from "../sales/storedOrder";
import { loadSaleToVoid } from "./saleToVoid";
import type { SaleToVoid } from "./voidPlan";

/** A sale of which dishes are taken back. */
type SaleToCancel = {
  /** null when the device hasn't it. */
  sale: SaleToVoid | null;
  /** The payment of what guests still owe of it; null when they owe nothing. */
  rest: PayParams | null;
};

/** Rejects when the database can't tell. */
export async function loadSaleToCancel(salesNum: string): Promise<SaleToCancel> {
  await provideTillSettings();
  const sale = salesNum === "" ? null : await loadSaleToVoid(salesNum);
  return { sale, rest: sale && (await findRest(salesNum)) };
}

async function findRest(salesNum: string): Promise<PayParams | null> {
  const { grandTotal: orderTotal, paidTotal, fullyPaid } = await getGroupPaid(salesNum);
  if (fullyPaid || paidTotal >= orderTotal) return null;
  const {
    items,
    clientId,
    mode,
    customer,
    tableId: table,
  } = await readStoredSale(salesNum, getDb());
  return {
    salesNum,
    items,
    total: orderTotal - paidTotal,
    orderTotal,
    splitGroup: true,
    ...whatCounts({ clientId, mode, customer, table }),
  };
}
