import { useState } from "react";
import { logAndReturn } from "../../base/failures";
import { withTimeout } from "../../base/withTimeout";
import { mergeHistoryTxns } from "../../shop/history/historyList";
import { pullServerHistoryTxns } from "../../shop/history/serverHistory";
import { loadStoredSale } from "../../shop/history/storedHistory";
import { fetchSplitPayments } from "../../shop/sales/splitPayments";
import { planRefundsWithVoucher, type RefundPart } from "../../shop/voids/refunds";
import { loadSaleToVoid } from "../../shop/voids/saleToVoid";
import { planVoid, type VoidLine } from "../../shop/voids/voidPlan";
import { pullMaster } from "../../sync/pull/pullMaster";
import { storeRemoteVoid } from "../../sync/pull/remoteSaleChanges";

/** How long a refund waits for each answer of the backend. */
const ANSWER_TIMEOUT_MS = 2500;

/**
 * Pulls the sales, and the void of this sale if only the backend's order history has it. Returns
 * false if the sales can't be pulled or take too long. Never rejects.
 */
async function pullSales(salesNum: string): Promise<boolean> {
  const voidPull = withTimeout(pullVoidFromHistory(salesNum), ANSWER_TIMEOUT_MS).catch(
    logAndReturn("look for a refund in the order history"),
  );
  const isPulled = await withTimeout(pullMaster(["sales"]), ANSWER_TIMEOUT_MS).then(
    () => true,
    () => false,
  );
  await voidPull;
  return isPulled;
}

async function pullVoidFromHistory(salesNum: string): Promise<void> {
  const orders = await pullServerHistoryTxns();
  const sale = await loadStoredSale(salesNum);
  const [latest] = sale ? mergeHistoryTxns([sale], orders) : [];
  if (latest?.status === "Void") await storeRemoteVoid(salesNum);
}

async function pullSaleAndPayments(salesNum: string): Promise<void> {
  if (await pullSales(salesNum))
    await fetchSplitPayments(salesNum, ANSWER_TIMEOUT_MS).catch(
      logAndReturn("fetch how a sale was paid"),
    );
}

/**
 * Pulls the latest sales once, and how this sale was paid. Await the promise before you show a
 * refund: another till may have refunded something or taken a payment. It resolves after a few
 * seconds at most, even without an answer.
 */
export const usePullBeforeRefund = (salesNum: string): Promise<void> =>
  useState(() => pullSaleAndPayments(salesNum))[0];

/**
 * Pulls the latest sales again and returns whether a void would still refund the amounts that the
 * supervisor has approved. Another till may have refunded a part meanwhile. `shown`: the approved
 * refund; undefined if the sale isn't stored on this device. `pieces`: the dishes to void;
 * undefined for the whole sale. Returns true if the sale can't be read. Never rejects.
 */
export async function isRefundUnchanged(
  shown: readonly RefundPart[] | undefined,
  salesNum: string,
  pieces?: readonly VoidLine[],
): Promise<boolean> {
  if (!shown) return true;
  await pullSales(salesNum);
  const sale = await loadSaleToVoid(salesNum).catch(() => null);
  if (!sale) return true;
  return (
    JSON.stringify(planRefundsWithVoucher(sale, planVoid(sale, pieces))) === JSON.stringify(shown)
  );
}
