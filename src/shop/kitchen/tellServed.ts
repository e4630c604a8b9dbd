import { queryFirst } from "../../base/db/database";
import { ignoreFailure } from "../../base/failures";
import { readId } from "../../base/reading";
import { inTurn } from "../../base/turns";
import { pushOrderStatus } from "../orders/merchantOrders";
import { queueOrderStatus } from "../orders/reportStatus";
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
    if (serverId) await inTurn(`kitchen order ${serverId}`, () => tell(serverId, salesNum));
  });
}

async function tell(serverId: number, salesNum: string): Promise<void> {
  for (const step of ["ACCEPTED", "IN_PROGRESS", "READY"]) {
    const told = await pushOrderStatus(serverId, step);
    // What is refused was told before.
    if (told.ok || told.reason === "rejected") continue;
    queueOrderStatus({ serverId, status: "Diproses", salesNum });
    queueOrderStatus({ serverId, status: "Selesai", salesNum });
    return;
  }
}
