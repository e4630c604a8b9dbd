import { useState } from "react";
import { noteFailure } from "../../base/failures";
import { withTimeout } from "../../base/withTimeout";
import { learnPaidThere } from "../../shop/sales/paidThere";
import { loadSaleToVoid } from "../../shop/voids/saleToVoid";
import { planVoid, type VoidLine } from "../../shop/voids/voidPlan";
import { explainBack, type WayBack } from "../../shop/voids/waysBack";
import { pullMaster } from "../../sync/pull/pullMaster";

/** Nobody waits longer to give money back. */
const PATIENCE_MS = 2500;

/** Never rejects. Returns false if the sales didn't come in time. */
const pullSales = (): Promise<boolean> =>
  withTimeout(pullMaster(["sales"]), PATIENCE_MS).then(
    () => true,
    () => false,
  );

async function learnLatest(salesNum: string): Promise<void> {
  if (await pullSales())
    await learnPaidThere(salesNum, PATIENCE_MS).catch(noteFailure("ask how it was paid"));
}

/**
 * To be awaited before an amount to give back is shown: another till may have done it, or have taken the money. What
 * it has given back counts also when that is heard later.
 */
export const useLatestSales = (salesNum: string): Promise<void> =>
  useState(() => learnLatest(salesNum))[0];

/**
 * Pulls the latest sales again, and returns whether a void still refunds what the supervisor has read. Another till may
 * have refunded a part since. `shown` is undefined for a sale that only the merchant knows, `pieces` for a whole sale.
 * Returns true if the device can't tell. Never rejects.
 */
export async function isRefundUnchanged(
  shown: readonly WayBack[] | undefined,
  salesNum: string,
  pieces?: readonly VoidLine[],
): Promise<boolean> {
  if (!shown) return true;
  await pullSales();
  const sale = await loadSaleToVoid(salesNum).catch(() => null);
  if (!sale) return true;
  return JSON.stringify(explainBack(sale, planVoid(sale, pieces))) === JSON.stringify(shown);
}
