/**
 * Finds out by which methods a sale of another till was paid, if there were several. A pulled sale
 * only has "SPLIT" as its method.
 */

import { ApiPath } from "../../backend/api/apiPath";
import { requestFromBackend } from "../../backend/api/classifyAnswer";
import { getDb, queryFirst, run, type Statements } from "../../base/db/database";
import { insertRecords } from "../../base/db/insertRecords";
import { parseJson, readList, readRecord, readText, readWhole } from "../../base/reading";
import { parseStoredTime } from "../../base/time/zone";
import {
  type MethodAmount,
  mapPayMethodToBe,
  nameOfBackendMethod,
  subtractRefunds,
} from "./backendMethod";
import { isDeposit } from "./deposits";
import { newRowId } from "./ids";

const PAYMENTS_INFO_KEY = "paidThere";

/** Whether a payment method stands for several methods together. */
export const isSplitMethod = (method: string) => mapPayMethodToBe(method) === "SPLIT";

type Head = Record<"salesDate" | "paymentMethod" | "memberId" | "client_id", string | null> & {
  isOwn: 0 | 1;
};

/**
 * Fetches from the backend how another till's sale was paid, and stores the answer if it is
 * complete. Call it before a refund is shown, not while it is booked: both must use the same
 * payments. Does nothing for a sale that was paid on this till or by one method.
 */
export async function fetchSplitPayments(salesNum: string, patienceMs: number): Promise<void> {
  const head = await queryFirst<Head>(
    `SELECT salesDate, paymentMethod, memberId, client_id,
       EXISTS (SELECT 1 FROM tr_salespayment AS payment
         WHERE payment.salesNum = sale.salesNum AND amount > 0) AS isOwn
     FROM tr_saleshead AS sale WHERE salesNum = ?`,
    [salesNum],
  );
  if (!head || head.isOwn || !isSplitMethod(head.paymentMethod ?? "")) return;
  const answer = await requestFromBackend(ApiPath.pushOrderView, {
    body: { salesNum },
    patienceMs,
  });
  if (answer.is !== "taken") return;
  const order = readRecord(answer.data);
  // The backend's sales numbers may start anew each day, so the time must match too.
  const isSameSale =
    parseStoredTime(readText(order.salesDate)) === parseStoredTime(head.salesDate ?? "");
  const parts = readList(order.payments)
    .map(readRecord)
    .map(({ method, amount }) => ({
      // The backend may leave out the method. An empty one would be read as cash.
      method: readText(method).trim() && nameOfBackendMethod(readText(method)),
      amount: readWhole(amount),
    }));
  if (!isSameSale || !isRefundable(parts, head.memberId ?? "")) return;
  await run("DELETE FROM tr_salesinfo WHERE salesNum = ? AND infoKey = ?", [
    salesNum,
    PAYMENTS_INFO_KEY,
  ]);
  const info = { infoKey: PAYMENTS_INFO_KEY, infoValue: JSON.stringify(parts) };
  const { client_id } = head;
  const record = {
    id: newRowId(),
    salesNum,
    client_id,
    ...info,
    syncDate: new Date().toISOString(),
  };
  await insertRecords(getDb(), "tr_salesinfo", [record]);
}

/**
 * Whether the fetched payments are complete enough for a refund. Only one of them may be a deposit,
 * because the sale names only one member to refund.
 */
function isRefundable(parts: readonly MethodAmount[], memberId: string): boolean {
  const deposits = parts.filter(isDeposit).length;
  const isNamed = ({ method, amount }: MethodAmount) =>
    method !== "" && amount > 0 && !isSplitMethod(method);
  return parts.length > 1 && parts.every(isNamed) && deposits <= (memberId.trim() ? 1 : 0);
}

/**
 * The payments of another till's sale, as `fetchSplitPayments` has stored them. `paid`: the amount
 * that they must add up to. If they come to more, the difference was refunded and is subtracted.
 * Returns null if they come to less, or if none are stored.
 */
export async function readSplitPayments(
  salesNum: string,
  paid: number,
  on: Statements,
): Promise<MethodAmount[] | null> {
  const info = await on.queryFirst<{ infoValue: string }>(
    `SELECT infoValue FROM tr_salesinfo AS info JOIN tr_saleshead AS sale USING (salesNum)
     WHERE salesNum = ? AND infoKey = ? AND info.client_id IS sale.client_id`,
    [salesNum, PAYMENTS_INFO_KEY],
  );
  const parts = readList(info && parseJson(info.infoValue)) as MethodAmount[];
  const refunded = parts.reduce((sum, { amount }) => sum + amount, 0) - paid;
  if (parts.length === 0 || refunded < 0) return null;
  return subtractRefunds([...parts, { method: "Refund", amount: -refunded }]);
}
