import { getDb } from "../../base/db/database";
import { withoutEmptyFields } from "../../base/withoutEmptyFields";
import type { PayParams } from "../orders/params";
import { loadTillSettingsOnce } from "../orders/tillSettings";
import { getGroupPaid } from "../sales/groupPaid";
import { readStoredSale } from "../sales/storedOrder";
import { isOtherSale, loadSaleToVoid } from "./saleToVoid";
import type { SaleToVoid } from "./voidPlan";

/** A sale of which dishes are to be voided, for the screen where staff choose them. */
type SaleForDishVoid = {
  /** null if the sale isn't stored on this device. */
  sale: SaleToVoid | null;
  /**
   * Parameters with which the payment screen collects the unpaid rest. null if nothing is due, or
   * if the sale isn't stored on this device.
   */
  rest: PayParams | null;
};

/**
 * Loads a sale whose dishes are to be voided. `soldAt`: its time, if it is known. Another sale with
 * its number counts as not stored. Rejects if the database fails.
 */
export async function loadSaleForDishVoid(
  salesNum: string,
  soldAt?: number,
): Promise<SaleForDishVoid> {
  await loadTillSettingsOnce();
  const stored = salesNum === "" ? null : await loadSaleToVoid(salesNum);
  const sale = stored && isOtherSale(stored, soldAt) ? null : stored;
  return { sale, rest: sale && (await findRestPayParams(salesNum)) };
}

async function findRestPayParams(salesNum: string): Promise<PayParams | null> {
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
    ...withoutEmptyFields({ clientId, mode, customer, table }),
  };
}
