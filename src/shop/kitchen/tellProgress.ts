import type { WireResult } from "../../backend/api/wire";
import { queryFirst } from "../../base/db/database";
import { ignoreFailure } from "../../base/failures";
import { readId } from "../../base/reading";
import { inTurn } from "../../base/turns";
import { pushOrderStatus } from "../orders/merchantOrders";
import { isImpossibleStep, queueOrderStatus } from "../orders/reportStatus";
import { KITCHEN_STEPS } from "../sales/orderOperations";
import { SALE_PROGRESS } from "./dishTickets";

/**
 * The backend hears that an order is served with its last dish. When that was voided or has moved away, no cook will
 * say so any more. Never fails.
 */
export async function tellIfServed(salesNum: string): Promise<void> {
  await ignoreFailure("tell that the rest of an order is served", async () => {
    const sale = await queryFirst<{ onlineOrderId: string | null }>(
      `SELECT onlineOrderId FROM tr_saleshead AS sale
       WHERE salesNum = ? AND ${SALE_PROGRESS} = 'Selesai' AND EXISTS (SELECT 1
         FROM tr_kitchenticket WHERE salesNum = sale.salesNum AND status = 'Batal')`,
      [salesNum],
    );
    const serverId = readId(sale?.onlineOrderId);
    if (serverId)
      await inTurn(`kitchen order ${serverId}`, () => tellProgress(serverId, "Selesai", salesNum));
  });
}

const STEPS = { Diproses: KITCHEN_STEPS.slice(0, 2), Selesai: KITCHEN_STEPS };

/** For an order with several tickets, of which nobody knows here how far the backend takes it to be. */
export async function tellProgress(
  serverId: number,
  status: keyof typeof STEPS,
  salesNum: string,
): Promise<WireResult<unknown>> {
  for (const step of STEPS[status]) {
    const told = await pushOrderStatus(serverId, step);
    if (told.ok) continue;
    if (told.reason !== "rejected") {
      const isServed = status === "Selesai";
      queueOrderStatus({ serverId, status: "Diproses", isCooking: !isServed, salesNum });
      return isServed ? queueOrderStatus({ serverId, status, salesNum }) : told;
    }
    // It was told before.
    if (!isImpossibleStep(told.code)) return told;
  }
  return { ok: true, data: null };
}
