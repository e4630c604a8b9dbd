import { releaseOpenBill } from "../orders/openBill";
import { nextSalesNumRetry } from "../sales/numbering";
import { getOrCreatePayChainId } from "../sales/payChain";
import { saleHeadExists } from "../sales/storedSales";
import { keepCollected } from "./collected";
import type { PayState } from "./payAmounts";
import type { PayBill } from "./payBill";
import { storeBeforePayment } from "./storeBeforePayment";

/**
 * To be called once money is taken for the order, and before a guest pays on a device of their own: an app that ends
 * meanwhile finds the order again, under the client id by which the backend knows the payment, with all that was
 * collected for it. Rejects when nothing was stored.
 */
export async function keepBeforePaying(
  bill: PayBill,
  visitId: string,
  getCollected: () => PayState,
): Promise<{ salesNum: string; clientId: string }> {
  // The cashier's bill is this order too, or it would be stored once more.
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
