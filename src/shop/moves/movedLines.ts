/**
 * Moves one line of a stored sale, or some of its pieces, to another sale. Its extras are moved
 * too.
 */

import type { RowOperation } from "../../backend/outbox/changedRows";
import type { Statements } from "../../base/db/database";
import { insertRecords } from "../../base/db/insertRecords";
import { roundHalfUp } from "../../base/rounding";
import { newRowId } from "../sales/ids";

export type SaleLineRow = {
  id: string;
  menuId: string | null;
  menuName: string | null;
  qty: number;
  price: number;
  discount: number;
  subtotal: number;
  note: string | null;
  stationId: string | null;
  status: string | null;
};

type LineExtra = {
  id: string;
  extraId: string | null;
  extraName: string | null;
  qty: number;
  price: number;
};

type LineMove = {
  tx: Statements;
  /** The sale that gets the line. */
  to: { salesNum: string; clientId: string };
  at: string;
  /** Queues a changed row for the backend. */
  queue: (table: string, key: string, op: RowOperation) => Promise<void>;
};

/** The price of `qty` pieces of the line, including their extras and discount. */
export function priceOfQty({ subtotal, qty: all }: SaleLineRow, qty: number): number {
  return qty >= all ? subtotal : roundHalfUp((subtotal * qty) / all);
}

/** Moves `qty` pieces of a line. Returns the id of their line in the other sale. */
export async function moveLine(line: SaleLineRow, qty: number, move: LineMove): Promise<string> {
  const extras = await move.tx.query<LineExtra>(
    `SELECT id, extraId, extraName, COALESCE(qty, 0) AS qty, COALESCE(price, 0) AS price
     FROM tr_salesmenuextra WHERE salesMenuId = ?`,
    [line.id],
  );
  const movedId =
    qty >= line.qty
      ? await moveWholeLine(line, extras, move)
      : await moveSomePieces(line, extras, qty, move);
  await move.queue("tr_salesmenu", line.id, "update");
  return movedId;
}

async function moveWholeLine(
  { id }: SaleLineRow,
  extras: readonly LineExtra[],
  { tx, to, queue }: LineMove,
): Promise<string> {
  const targetIds = [to.salesNum, to.clientId];
  await tx.run("UPDATE tr_salesmenu SET salesNum = ?, client_id = ? WHERE id = ?", [
    ...targetIds,
    id,
  ]);
  await tx.run("UPDATE tr_salesmenuextra SET salesNum = ?, client_id = ? WHERE salesMenuId = ?", [
    ...targetIds,
    id,
  ]);
  for (const extra of extras) await queue("tr_salesmenuextra", extra.id, "update");
  return id;
}

async function moveSomePieces(
  line: SaleLineRow,
  extras: readonly LineExtra[],
  qty: number,
  move: LineMove,
): Promise<string> {
  const { tx, to, at, queue } = move;
  const share = qty / line.qty;
  const id = newRowId();
  const discount = roundHalfUp(line.discount * share);
  const subtotal = priceOfQty(line, qty);
  await tx.run("UPDATE tr_salesmenu SET qty = ?, discount = ?, subtotal = ? WHERE id = ?", [
    line.qty - qty,
    roundHalfUp(line.discount - discount),
    roundHalfUp(line.subtotal - subtotal),
    line.id,
  ]);
  await insertRecords(tx, "tr_salesmenu", [
    {
      ...line,
      id,
      salesNum: to.salesNum,
      client_id: to.clientId,
      qty,
      price: roundHalfUp(line.price),
      discount,
      subtotal,
      status: line.status || "open",
      createdAt: at,
    },
  ]);
  await queue("tr_salesmenu", id, "insert");
  for (const extra of extras) await divideExtra(extra, share, id, move);
  return id;
}

/**
 * Divides an extra between the remaining line and the moved one. If the moved line's share isn't a
 * whole number, it is rounded half up.
 */
async function divideExtra(
  extra: LineExtra,
  share: number,
  salesMenuId: string,
  { tx, to, queue }: LineMove,
): Promise<void> {
  const qty = Math.min(extra.qty, roundHalfUp(extra.qty * share));
  const rest = extra.qty - qty;
  if (qty > 0) {
    const id = newRowId();
    await insertRecords(tx, "tr_salesmenuextra", [
      {
        ...extra,
        id,
        salesMenuId,
        salesNum: to.salesNum,
        client_id: to.clientId,
        qty,
        price: roundHalfUp(extra.price),
        subtotal: roundHalfUp(extra.price * qty),
      },
    ]);
    await queue("tr_salesmenuextra", id, "insert");
  }
  if (rest <= 0) {
    await tx.run("DELETE FROM tr_salesmenuextra WHERE id = ?", [extra.id]);
    return;
  }
  await tx.run("UPDATE tr_salesmenuextra SET qty = ?, subtotal = ? WHERE id = ?", [
    rest,
    roundHalfUp(extra.price * rest),
    extra.id,
  ]);
  await queue("tr_salesmenuextra", extra.id, "update");
}
