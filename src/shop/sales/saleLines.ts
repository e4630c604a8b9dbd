/** Stores the lines of a sale and updates the stock. */

import { enqueueOutboxPhysical } from "../../backend/outbox/changedRows";
import type { TransactionOutbox } from "../../backend/outbox/transactionOutbox";
import { getDb, type Statements } from "../../base/db/database";
import { insertRecords } from "../../base/db/insertRecords";
import { logIfItFails } from "../../base/failures";
import { readCount, readWhole } from "../../base/reading";
import { roundHalfUp } from "../../base/rounding";
import { type CartLine, lineSubtotal } from "./cartLine";
import { newRowId } from "./ids";

export type SaleRef = { salesNum: string; clientId: string; branchId: string; at: string };

/**
 * Stores lines of a sale with their extras, and takes the dishes off the stock. Returns the ids of
 * the stored lines, in the same sequence.
 */
export async function insertLines(
  lines: readonly CartLine[],
  { salesNum, clientId, branchId, at }: SaleRef,
  tx: Statements,
): Promise<string[]> {
  const sold = [];
  const extras = [];
  for (const line of lines) {
    const id = newRowId();
    sold.push({
      id,
      salesNum,
      client_id: clientId,
      menuId: line.id,
      menuName: line.name,
      qty: line.qty,
      price: roundHalfUp(line.basePrice),
      discount: roundHalfUp(line.discount ?? 0),
      subtotal: lineSubtotal(line),
      note: line.note ?? null,
      stationId: line.station
        ? await findStationId(line.station, tx)
        : await lookupMenuStation(line.id, branchId, tx),
      status: "served",
      createdAt: at,
    });
    for (const { name, price } of line.modifiers ?? []) {
      extras.push({
        id: newRowId(),
        salesMenuId: id,
        salesNum,
        client_id: clientId,
        extraId: name,
        extraName: name,
        qty: line.qty,
        price: roundHalfUp(price),
        subtotal: readWhole(price * line.qty),
      });
    }
  }
  await insertRecords(tx, "tr_salesmenu", sold);
  await insertRecords(tx, "tr_salesmenuextra", extras);
  for (const line of lines) await takeFromStock(line, branchId, tx);
  return sold.map(({ id }) => id);
}

/**
 * The id of the station with this name. Returns null if there is none. If the merchant has no
 * stations, the cashier chooses from built-in names, which have no id.
 */
async function findStationId(name: string, tx: Statements): Promise<string | null> {
  const station = await tx
    .queryFirst<{ id: string }>(
      "SELECT id FROM ms_station WHERE flagActive = 1 AND TRIM(stationName) = ?",
      [name],
    )
    .catch(() => null);
  return station?.id ?? null;
}

/**
 * Finds the id of the station that prepares a dish. The branch's setting overrides the dish's
 * general one. Returns null if neither is set, or if the database can't be read.
 */
export async function lookupMenuStation(
  menuId: string,
  branchId: string,
  on: Statements = getDb(),
): Promise<string | null> {
  if (menuId === "") return null;
  try {
    const [found] = await on.all<{ own: string | null; usual: string | null }>(
      `SELECT
         (SELECT TRIM(stationId) FROM ms_branchmenu WHERE branchId = ? AND menuId = ?) AS own,
         (SELECT TRIM(stationId) FROM ms_menu WHERE id = ?) AS usual`,
      [branchId, menuId, menuId],
    );
    return found?.own || found?.usual || null;
  } catch {
    return null;
  }
}

/**
 * Takes a sold line off the stock. Never rejects: the sale goes on even if the stock can't be
 * changed.
 */
async function takeFromStock(line: CartLine, branchId: string, tx: Statements): Promise<void> {
  const qty = readCount(line.qty);
  if (qty === 0 || line.id === "") return;
  await logIfItFails("take a sold dish from the stock", async () => {
    // Dishes without a stock count have NULL, or 0 from the start. They must not be marked as sold
    // out.
    await tx.run(
      `UPDATE ms_branchmenu SET qty = qty - ?1, countedQty = countedQty - ?1, syncDate = NULL,
         flagSoldOut = CASE WHEN qty > 0 AND qty <= ?1 THEN 1 ELSE flagSoldOut END
       WHERE branchId = ?2 AND menuId = ?3 AND qty IS NOT NULL`,
      [qty, branchId, line.id],
    );
    await enqueueOutboxPhysical("ms_branchmenu", `${branchId}:${line.id}`, "update", tx);
  });
}

/** Adds removed pieces of a dish to its stock again, for example after a void. */
export async function returnToStock(
  menuId: string,
  pieces: number,
  branchId: string,
  outbox: TransactionOutbox,
  tx: Statements,
): Promise<void> {
  const qty = readCount(pieces);
  if (qty === 0 || menuId === "" || branchId === "") return;
  // Removes the sold-out mark only if the stock was used up. If some were left, staff have set the
  // mark by hand, and it stays.
  await tx.run(
    `UPDATE ms_branchmenu SET qty = qty + ?1, countedQty = countedQty + ?1, syncDate = NULL,
       flagSoldOut = CASE WHEN qty <= 0 AND qty + ?1 > 0 THEN 0 ELSE flagSoldOut END
     WHERE branchId = ?2 AND menuId = ?3 AND qty IS NOT NULL`,
    [qty, branchId, menuId],
  );
  await outbox.add("ms_branchmenu", `${branchId}:${menuId}`, "update");
}
