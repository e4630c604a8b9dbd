import type { SqlValue, Statements } from "../../base/db/database";
import { readRecord, readText, readWhole } from "../../base/reading";
import { roundHalfUp } from "../../base/rounding";
import { type CartLine, unitPrice } from "./cartLine";
import { readGuestsAndCharges, toSaleFields } from "./guestsAndCharges";
import type { SaleInput } from "./saleInput";

/**
 * Reads a stored sale as a `SaleInput`, without its payments and approvals. If there is no such
 * sale, the texts are empty and the amounts 0.
 */
export async function readStoredSale(
  salesNum: string,
  on: Statements,
): Promise<Omit<SaleInput, "method">> {
  const head = readRecord(await querySaleHead(salesNum, on));
  return {
    salesNum,
    clientId: readText(head.client_id),
    items: (await readSoldLines(salesNum, on)).map(({ line }) => line),
    grandTotal: readWhole(head.grandTotal),
    subtotal: readWhole(head.subtotal),
    discountTotal: readWhole(head.discount),
    ...toSaleFields(readGuestsAndCharges(head)),
    tipTotal: readWhole(head.tip),
    voucherCode: readText(head.voucherCode),
    tableId: readText(head.tableNo),
    mode: readText(head.salesMode),
  };
}

/**
 * Reads the header row of a sale. `ongkirCut` is added: what a voucher took off the delivery fee.
 */
export function querySaleHead(
  salesNum: string,
  on: Statements,
): Promise<Record<string, SqlValue> | null> {
  return on.queryFirst(
    `SELECT *, (SELECT infoValue FROM tr_salesinfo AS info
       WHERE info.salesNum = head.salesNum AND infoKey = 'ongkirCut') AS ongkirCut
     FROM tr_saleshead AS head WHERE salesNum = ?`,
    [salesNum],
  );
}

type LineRow = {
  id: string;
  menuId: string;
  menuName: string;
  qty: number;
  price: number;
  subtotal: number;
  note: string;
};

/** A line of a stored sale, in the form of a bill's line. `rowId`: its id in `tr_salesmenu`. */
export type SoldLine = { rowId: string; line: CartLine };

/**
 * Reads the lines of a stored sale. Leaves out cancelled dishes, which are stored with a quantity
 * of 0.
 */
export async function readSoldLines(salesNum: string, on: Statements): Promise<SoldLine[]> {
  const lines = await on.query<LineRow>(
    `SELECT id, COALESCE(menuId, '') AS menuId, COALESCE(menuName, '') AS menuName, qty,
       COALESCE(price, 0) AS price, COALESCE(subtotal, 0) AS subtotal, COALESCE(note, '') AS note
     FROM tr_salesmenu WHERE salesNum = ? AND qty > 0 ORDER BY rowid`,
    [salesNum],
  );
  const extras = await on.query<{ line: string; name: string; amount: number }>(
    `SELECT salesMenuId AS line, COALESCE(extraName, '') AS name,
       COALESCE(price, 0) * COALESCE(qty, 0) AS amount
     FROM tr_salesmenuextra WHERE salesNum = ? ORDER BY rowid`,
    [salesNum],
  );
  return lines.map(({ id, menuId, menuName, qty, price, subtotal, note }) => {
    // If a line was divided, not every piece has each extra. So the price of the extras is spread
    // over all pieces.
    const modifiers = extras
      .filter((extra) => extra.line === id)
      .map(({ name, amount }) => ({ name, price: amount / qty }));
    const line = { id: menuId, name: menuName, basePrice: price, qty, modifiers };
    // The discount is calculated back from the stored subtotal. So the line costs exactly what was
    // sold, and a bill can be compared with its sale.
    const discount = roundHalfUp(unitPrice(line) * qty - subtotal);
    return { rowId: id, line: { ...line, discount, ...(note && { note }) } };
  });
}
