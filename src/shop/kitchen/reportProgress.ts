import type { WireResult } from "../../backend/api/requestResult";
import { queryFirst } from "../../base/db/database";
import { logIfItFails } from "../../base/failures";
import { readId } from "../../base/reading";
import { runInOrder } from "../../base/runInOrder";
import { pushOrderStatus } from "../orders/merchantOrders";
import { isImpossibleStatusChange, queueOrderStatus } from "../orders/reportStatus";
import { KITCHEN_STEPS } from "../sales/orderOperations";
import { SALE_PROGRESS } from "./dishTickets";

/**
 * Reports an order to the backend as served if its last dish that was still to be cooked has been
 * voided or moved. No cook can report that any more. Never rejects.
 */
export async function reportIfServed(salesNum: string): Promise<void> {
  await logIfItFails("report that the rest of an order is served", async () => {
    const sale = await queryFirst<{ onlineOrderId: string | null }>(
      `SELECT onlineOrderId FROM tr_saleshead AS sale
       WHERE salesNum = ? AND ${SALE_PROGRESS} = 'Selesai' AND EXISTS (SELECT 1
         FROM tr_kitchenticket WHERE salesNum = sale.salesNum AND status = 'Batal')`,
      [salesNum],
    );
    const serverId = readId(sale?.onlineOrderId);
    if (serverId)
      await runInOrder(`kitchen order ${serverId}`, () =>
        reportProgress(serverId, "Selesai", salesNum),
      );
  });
}

const STEPS_UP_TO = { Diproses: KITCHEN_STEPS.slice(0, 2), Selesai: KITCHEN_STEPS };

/**
 * Sends all statuses up to `status` to the backend, or queues them if it gives no answer. Use it
 * for an order with several tickets, because this device doesn't know which status the backend
 * already has.
 */
export async function reportProgress(
  serverId: number,
  status: keyof typeof STEPS_UP_TO,
  salesNum: string,
): Promise<WireResult<unknown>> {
  for (const step of STEPS_UP_TO[status]) {
    const result = await pushOrderStatus(serverId, step);
    if (result.ok) continue;
    if (result.reason !== "rejected") {
      const isServed = status === "Selesai";
      queueOrderStatus({ serverId, status: "Diproses", isCooking: !isServed, salesNum });
      return isServed ? queueOrderStatus({ serverId, status, salesNum }) : result;
    }
    // The backend refuses a status that it already has. Then the next one is sent.
    if (!isImpossibleStatusChange(result.code)) return result;
  }
  return { ok: true, data: null };
}
