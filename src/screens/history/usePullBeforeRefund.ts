import { useState } from "react";
import { logAndReturn } from "../../base/failures";
import { withTimeout } from "../../base/withTimeout";
import { fetchSplitPayments } from "../../shop/sales/splitPayments";
import { planRefundsWithVoucher, type RefundPart } from "../../shop/voids/refunds";
import { loadSaleToVoid } from "../../shop/voids/saleToVoid";
import { planVoid, type VoidLine } from "../../shop/voids/voidPlan";
import { pullMaster } from "../../sync/pull/pullMaster";

/** How long a refund waits for each answer of the backend. */
const ANSWER_TIMEOUT_MS = 2500;

/** Pulls the sales. Returns false if that fails or takes too long. Never rejects. */
const pullSales = (): Promise<boolean> =>
  withTimeout(pullMaster(["sales"]), ANSWER_TIMEOUT_MS).then(
    () => true,
    () => false,
  );

async function pullSaleAndPayments(salesNum: string): Promise<void> {
  if (await pullSales())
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
  await pullSales();
  const sale = await loadSaleToVoid(salesNum).catch(() => null);
  if (!sale) return true;
  return (
    JSON.stringify(planRefundsWithVoucher(sale, planVoid(sale, pieces))) === JSON.stringify(shown)
  );
}
