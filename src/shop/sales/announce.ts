import { query, queryFirst } from "../../base/db/database";
import { ignoreFailure } from "../../base/failures";
import { readText, readWhole } from "../../base/reading";
import { publishDisplayOrder } from "../displays/displayBus";
import type { DisplayLine } from "../displays/displayEvents";
import { notifySaleSavedLocal } from "../displays/localSales";

type AnnouncedSale = { salesNum: string; clientId: string; total: number; status: string };

/** Shows a saved sale to customers and to the kitchen. Never fails. */
export function announceNewSale(
  { salesNum, clientId, total, status }: AnnouncedSale,
  lines: readonly DisplayLine[],
): void {
  const items = lines.map(({ name, qty, price }) => ({
    name: readText(name).trim(),
    qty: Math.max(1, readWhole(qty)),
    price: readWhole(price),
  }));
  ignoreFailure("show a sale to the guest", () =>
    publishDisplayOrder(salesNum, items, total, status),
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
      status: string | null;
    }>("SELECT client_id, grandTotal, status FROM tr_saleshead WHERE salesNum = ?", [salesNum]);
    if (!sale) return;
    const lines = await query<DisplayLine>(
      `SELECT menuName AS name, qty, price FROM tr_salesmenu
       WHERE salesNum = ? AND TRIM(menuName) <> ''`,
      [salesNum],
    );
    const { client_id, grandTotal, status } = sale;
    announceNewSale(
      {
        salesNum,
        clientId: client_id ?? "",
        total: readWhole(grandTotal),
        status: status || "open",
      },
      lines,
    );
  });
}
