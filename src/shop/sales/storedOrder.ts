import type { Statements } from "../../base/db/database";
import { readRecord, readText, readWhole } from "../../base/reading";
import type { CartLine } from "./cartLine";
import type { SaleInput } from "./saleInput";

/** A stored bill as the sale that it is, for a backend that has never heard of it. */
export async function readStoredSale(
  salesNum: string,
  on: Statements,
): Promise<Omit<SaleInput, "method">> {
  const head = readRecord(
    await on.queryFirst("SELECT * FROM tr_saleshead WHERE salesNum = ?", [salesNum]),
  );
  return {
    salesNum,
    clientId: readText(head.client_id),
    items: await readItems(salesNum, on),
    grandTotal: readWhole(head.grandTotal),
    subtotal: readWhole(head.subtotal),
    discountTotal: readWhole(head.discount),
    vatTotal: readWhole(head.tax),
    serviceTotal: readWhole(head.serviceCharge),
    tipTotal: readWhole(head.tip),
    feeQEL: readWhole(head.platformFee),
    rounding: readWhole(head.rounding),
    ongkir: readWhole(head.ongkir),
    voucherCode: readText(head.voucherCode),
    customerId: readWhole(head.customerId),
    tableId: readText(head.tableNo),
    mode: readText(head.salesMode),
    customer: readText(head.customerName),
  };
}

type Line = {
  id: string;
  menuId: string;
  menuName: string;
  qty: number;
  price: number;
  discount: number;
  note: string;
};

/** Dishes that were cancelled stand there without a quantity. */
async function readItems(salesNum: string, on: Statements): Promise<CartLine[]> {
  const lines = await on.query<Line>(
    `SELECT id, COALESCE(menuId, '') AS menuId, COALESCE(menuName, '') AS menuName, qty,
       COALESCE(price, 0) AS price, COALESCE(discount, 0) AS discount, COALESCE(note, '') AS note
     FROM tr_salesmenu WHERE salesNum = ? AND qty > 0 ORDER BY rowid`,
    [salesNum],
  );
  const extras = await on.query<{ line: string; name: string; amount: number }>(
    `SELECT salesMenuId AS line, COALESCE(extraName, '') AS name,
       COALESCE(price, 0) * COALESCE(qty, 0) AS amount
     FROM tr_salesmenuextra WHERE salesNum = ? ORDER BY rowid`,
    [salesNum],
  );
  return lines.map(({ id, menuId, menuName, qty, price, discount, note }) => ({
    id: menuId,
    name: menuName,
    basePrice: price,
    qty,
    discount,
    note,
    // Of a line that was divided, not every dish has each extra.
    modifiers: extras
      .filter(({ line }) => line === id)
      .map(({ name, amount }) => ({ name, price: amount / qty })),
  }));
}
