import { useState } from "react";
import { noteFailure } from "../../base/failures";
import { withTimeout } from "../../base/withTimeout";
import { learnPaidThere } from "../../shop/sales/paidThere";
import { pullMaster } from "../../sync/pull/pullMaster";

/** Nobody waits longer to give money back. */
const PATIENCE_MS = 2500;

async function learnLatest(salesNum: string): Promise<void> {
  const sales = withTimeout(pullMaster(["sales"]), PATIENCE_MS);
  const isHeard = await sales.then(
    () => true,
    () => false,
  );
  if (isHeard)
    await learnPaidThere(salesNum, PATIENCE_MS).catch(noteFailure("ask how it was paid"));
}

/**
 * To be awaited before an amount to give back is shown: another till may have done it, or have taken the money. What
 * it has given back counts also when that is heard later.
 */
export const useLatestSales = (salesNum: string): Promise<void> =>
  useState(() => learnLatest(salesNum))[0];
