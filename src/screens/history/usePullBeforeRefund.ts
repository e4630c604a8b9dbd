import { useState } from "react";
import { logAndReturn } from "../../base/failures";
import { withTimeout } from "../../base/withTimeout";
import { isRefundedElsewhere } from "../../shop/history/historyList";
import type { HistoryTxn } from "../../shop/history/historyTxn";
import { pullServerHistoryTxns } from "../../shop/history/serverHistory";
import { loadStoredSale } from "../../shop/history/storedHistory";
import { fetchSplitPayments } from "../../shop/sales/splitPayments";
import { planRefundsWithVoucher, type RefundPart } from "../../shop/voids/refunds";
import { type ChosenSale, isOtherSale, loadSaleToVoid } from "../../shop/voids/saleToVoid";
import { isSaleUnsent } from "../../shop/voids/voidBackendOrder";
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
  const salesPull = pullMaster(["sales"]).then(
    () => true,
    () => false,
  );
  const voidPull = pullVoidFromHistory(salesNum, salesPull).catch(
    logAndReturn("look for a refund in the order history"),
  );
  const whenVoidPulled = withTimeout(voidPull, ANSWER_TIMEOUT_MS).catch(() => null);
  const isPulled = await withTimeout(salesPull, ANSWER_TIMEOUT_MS).catch(() => false);
  await whenVoidPulled;
  return isPulled;
}

async function pullVoidFromHistory(salesNum: string, salesPull: Promise<boolean>): Promise<void> {
  // The backend may have refunded an earlier payment, but not one that it doesn't have yet.
  if (isSaleUnsent(salesNum)) return;
  const orders = await pullServerHistoryTxns();
  // The order may be refunded only in part. That shows once the sales are stored.
  if (!(await salesPull)) return;
  const sale = await loadStoredSale(salesNum);
  if (sale && isRefundedElsewhere(sale, orders)) await storeRemoteVoid(salesNum);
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
 * Whether a void would still refund the amounts that the supervisor has approved. `shown`: the
 * approved refund. `pieces`: the dishes to void; undefined for the whole sale. Returns false if
 * another sale has the number by now, and true if the sale can't be read. Never rejects.
 */
export async function isStoredRefund(
  shown: readonly RefundPart[],
  { salesNum, soldAt }: ChosenSale,
  pieces?: readonly VoidLine[],
): Promise<boolean> {
  const sale = await loadSaleToVoid(salesNum).catch(() => null);
  if (!sale) return true;
  if (isOtherSale(sale, soldAt)) return false;
  return (
    JSON.stringify(planRefundsWithVoucher(sale, planVoid(sale, pieces))) === JSON.stringify(shown)
  );
}

/**
 * Pulls the latest sales again and returns whether a void would still refund `shown`: another till
 * may have refunded a part meanwhile. `shown` is undefined if the sale isn't stored on this device.
 * Never rejects.
 */
export async function isRefundUnchanged(
  shown: readonly RefundPart[] | undefined,
  chosen: ChosenSale,
  pieces?: readonly VoidLine[],
): Promise<boolean> {
  if (!shown) return true;
  await pullSales(chosen.salesNum);
  return isStoredRefund(shown, chosen, pieces);
}

/**
 * Fetches an order that isn't stored on this device again. Returns the given one if the backend
 * doesn't answer in time or doesn't list the order any more. Never rejects.
 */
export async function pullOrder(order: HistoryTxn): Promise<HistoryTxn> {
  const orders = await withTimeout(pullServerHistoryTxns(), ANSWER_TIMEOUT_MS).catch(() => []);
  return orders.find(({ id }) => id === order.id) ?? order;
}
