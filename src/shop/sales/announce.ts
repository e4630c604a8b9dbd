import { query, queryFirst } from "../../base/db/database";
import { ignoreFailure } from "../../base/failures";
import { readText, readWhole } from "../../base/reading";
import { publishDisplayOrder } from "../displays/displayBus";
import type { DisplayLine } from "../displays/displayEvents";
import { notifySaleSavedLocal } from "../displays/localSales";

type AnnouncedSale = {
  salesNum: string;
  clientId: string;
  total: number;
  /** What of an open sale guests still have to pay. */
  due?: number | undefined;
  status: string;
};

/** Shows a saved sale to customers and to the kitchen. Never fails. */
export function announceNewSale(
  { salesNum, clientId, total, due, status }: AnnouncedSale,
  lines: readonly DisplayLine[],
): void {
  const items = lines.map(({ name, qty, price }) => ({
    name: readText(name).trim(),
    qty: Math.max(1, readWhole(qty)),
    price: readWhole(price),
  }));
  ignoreFailure("show a sale to the guest", () =>
    publishDisplayOrder(salesNum, items, total, status, due),
  );
  ignoreFailure("tell the kitchen of a sale", () =>
    notifySaleSavedLocal({
      salesNum,
      clientId,
      total,
      itemCount: items.reduce((count, { qty }) => count + qty, 0),
      items: items.map(({ name, qty, price }) => ({ name, qty, subtotal: qty * price })),
    }),
  );
}

/** As `announceNewSale`, for a sale as it now stands in the database. */
export async function announceSale(salesNum: string): Promise<void> {
  await ignoreFailure("announce a sale", async () => {
    const sale = await queryFirst<{
      client_id: string | null;
      grandTotal: number | null;
      paidAmount: number | null;
      status: string | null;
    }>("SELECT client_id, grandTotal, paidAmount, status FROM tr_saleshead WHERE salesNum = ?", [
      salesNum,
    ]);
    if (!sale) return;
    const lines = await query<DisplayLine>(
      `SELECT menuName AS name, qty, price FROM tr_salesmenu
       WHERE salesNum = ? AND TRIM(menuName) <> ''`,
      [salesNum],
    );
    const { client_id, grandTotal, paidAmount, status } = sale;
    const total = readWhole(grandTotal);
    announceNewSale(
      {
        salesNum,
        clientId: client_id ?? "",
        total,
        due: status === "paid" ? undefined : Math.max(0, total - readWhole(paidAmount)),
        status: status || "open",
      },
      lines,
    );
  });
}
