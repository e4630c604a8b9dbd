import { releaseOpenBill } from "../orders/openBill";
import { nextSalesNumRetry } from "../sales/numbering";
import { getOrCreatePayChainId } from "../sales/payChain";
import { saleHeadExists } from "../sales/storedSales";
import { keepCollected } from "./collected";
import type { PayState } from "./payAmounts";
import type { PayBill } from "./payBill";
import { storeBeforePayment } from "./storeBeforePayment";

/**
 * Saves an order together with the money that was already taken for it, so that neither is lost if
 * the app ends. Call it once money is taken, and before a guest pays on their own device. Returns
 * the order's number, and the client id under which the backend gets the payment. Rejects if
 * nothing was saved.
 */
export async function keepBeforePaying(
  bill: PayBill,
  visitId: string,
  getCollected: () => PayState,
): Promise<{ salesNum: string; clientId: string }> {
  // The cashier screen shows the same order, and would save it a second time.
  const takeBack = releaseOpenBill(bill.salesNum);
  try {
    const salesNum = bill.salesNum || (await nextSalesNumRetry());
    const clientId = await getOrCreatePayChainId(salesNum, visitId);
    const isNew = !(await saleHeadExists(salesNum));
    if (isNew) await storeBeforePayment({ ...bill, salesNum });
    await keepCollected(salesNum, getCollected());
    takeBack(salesNum, isNew);
    return { salesNum, clientId };
  } catch (error) {
    takeBack();
    throw error;
  }
}
