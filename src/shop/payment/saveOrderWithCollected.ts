import { markOpenBillPaying } from "../orders/openBill";
import { nextSalesNumRetry } from "../sales/numbering";
import { getOrCreatePayChainId } from "../sales/payChain";
import { saleHeadExists } from "../sales/storedSales";
import type { PayEntries } from "./calculatePayAmounts";
import { storeCollected } from "./collected";
import type { PayBill } from "./payBill";
import { saveOrderBeforePayment } from "./saveOrderBeforePayment";

/**
 * Saves an order together with the money that was already taken for it, so that neither is lost if
 * the app ends. An order that already has a sale isn't saved again. Call it once money is taken,
 * and before the QRIS screen opens. `visitId`: the client id of this payment. Returns the order's
 * number, and the client id under which the backend gets the payment. Rejects if the order couldn't
 * be saved.
 */
export async function saveOrderWithCollected(
  bill: PayBill,
  visitId: string,
  getCollected: () => PayEntries,
): Promise<{ salesNum: string; clientId: string }> {
  // The cashier screen shows the same order, and would save it a second time.
  const endPaying = markOpenBillPaying(bill.salesNum);
  try {
    const salesNum = bill.salesNum || (await nextSalesNumRetry());
    const clientId = await getOrCreatePayChainId(salesNum, visitId);
    const isNew = !(await saleHeadExists(salesNum));
    if (isNew) await saveOrderBeforePayment({ ...bill, salesNum });
    await storeCollected(salesNum, getCollected());
    endPaying(salesNum, isNew);
    return { salesNum, clientId };
  } catch (error) {
    endPaying();
    throw error;
  }
}
