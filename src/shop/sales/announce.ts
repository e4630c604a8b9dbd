import { getDb } from "../../base/db/database";
import { logIfItFails } from "../../base/failures";
import { publishDisplayOrder } from "../displays/displayBus";
import { notifySaleSavedLocal } from "../displays/localSales";
import { readSaleForDisplay, type SaleForDisplay } from "./saleForDisplay";

/**
 * Shows a saved sale on the customer displays. If the kitchen screen or the queue board is open on
 * this device, it is updated too. Never throws.
 */
export function announceNewSale(sale: SaleForDisplay): void {
  const { salesNum, clientId, lines, total, discount, due, status } = sale;
  logIfItFails("show a sale on the customer display", () =>
    publishDisplayOrder(salesNum, lines, total, status, { due, discount }),
  );
  logIfItFails("update the kitchen screen and the queue board", () =>
    notifySaleSavedLocal({
      salesNum,
      clientId,
      total,
      discount,
      itemCount: lines.reduce((count, { qty }) => count + qty, 0),
      items: lines.map(({ name, qty, price }) => ({ name, qty, subtotal: qty * price })),
    }),
  );
}

/**
 * Shows a stored sale like `announceNewSale`, with its present values. `paidNow`: the share that a
 * guest has just paid. The display then thanks for that amount instead of showing what is still
 * due. Never rejects.
 */
export async function announceStoredSale(salesNum: string, paidNow?: number): Promise<void> {
  await logIfItFails("show a stored sale on displays", async () => {
    const sale = await readSaleForDisplay(salesNum, getDb());
    if (sale) announceNewSale(paidNow ? { ...sale, due: paidNow, status: "paid" } : sale);
  });
}
