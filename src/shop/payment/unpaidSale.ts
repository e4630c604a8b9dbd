import { createRowNotes, type RowNotes } from "../../backend/outbox/rowNotes";
import { type Statements, withTransaction } from "../../base/db/database";
import { isOpenSale } from "../../base/db/openSales";
import { tr } from "../../base/i18n/lookup";
import { readText } from "../../base/reading";
import {
  closeEmptyTickets,
  joinTickets,
  type Progress,
  readProgress,
} from "../kitchen/dishTickets";
import type { Bill } from "../orders/bill";
import { billTotals, isSoldFor, worthBeforeVoucher } from "../orders/billTotals";
import { addPieces, dishKey, piecesOf, takePieces } from "../orders/cartPieces";
import { activeLines, type CartLines, countDish } from "../orders/lines";
import { getTillSettings, provideTillSettings } from "../orders/tillSettings";
import { chargeColumns } from "../sales/billRecords";
import type { CartLine } from "../sales/cartLine";
import { insertLines, returnToStock, type SoldBy } from "../sales/saleLines";
import { cashierMode, normalizeSalesMode } from "../sales/saleNames";
import { queryHead, readSoldLines, type SoldLine } from "../sales/storedOrder";
import { findOpenSale } from "../sales/storedSales";
import { chargesOf } from "../sales/totals";
import { loadSaleToVoid } from "../voids/saleToVoid";
import { isUnpaid } from "../voids/soldPieces";
import { persistVoid, persistVoidDb } from "../voids/voidSale";
import { isSame } from "./sameDishes";

/** Without a mode or a delivery fee it has those of its sale. */
export type UnpaidOrder = Pick<Bill, "lines" | "voucher"> & Partial<Pick<Bill, "mode" | "ongkir">>;

/**
 * A sale of which nobody has paid anything, such as one that a move has begun, takes whatever its bill has. Gives
 * whether it was one, and has followed. `isSaved`: the order was saved, and not opened to be paid: with its last dish
 * the sale is void then. Callers let one call for a sale end before the next.
 */
export async function matchUnpaidSale(
  salesNum: string,
  { lines: items, voucher, ...order }: UnpaidOrder,
  isSaved = false,
): Promise<boolean> {
  const sale = await loadSaleToVoid(salesNum);
  if (!sale || !isOpenSale(sale) || !isUnpaid(sale)) return false;
  const sold = await withTransaction((tx) => readSoldLines(salesNum, tx));
  const before = sold.map(({ line }) => line);
  const lines = activeLines(items);
  // What has moved to it left its charges behind.
  const open = await findOpenSale(salesNum);
  const code = open?.voucherCode;
  const mode = order.mode ?? cashierMode(open?.salesMode ?? "");
  const ongkir = order.ongkir ?? open?.ongkir ?? 0;
  const isCharged = open !== undefined && isSoldFor(open, { mode, ongkir });
  if (isCharged && isSame(before, lines) && code === (voucher?.code ?? "")) return true;
  // Nobody voids an order by asking to pay it.
  if (lines.length === 0) {
    return isSaved && (await persistVoidDb(salesNum, tr("voidItem"))).ok;
  }
  const added = takePieces(lines, before).left;
  const gone = [...new Set(before.map(({ id }) => id))]
    .map((id) => ({ id, qty: countDish(before, id) - countDish(lines, id) }))
    .filter(({ qty }) => qty > 0);
  // Before any dish goes: else nothing might be left of the sale, or its voucher cover the rest and close it.
  if (added.length > 0 || code)
    await sellAs(salesNum, { lines: [...before, ...added], voucher: null, mode, ongkir });
  if (gone.length > 0 && !(await persistVoid(salesNum, gone, tr("voidItem"))).ok) return false;
  await sellAs(salesNum, { lines, voucher, mode, ongkir });
  return true;
}

/** Nobody has paid yet, so the sale has the lines of its bill, and comes to what they do. */
async function sellAs(salesNum: string, order: Required<UnpaidOrder>): Promise<void> {
  const { lines, voucher, mode, ongkir } = order;
  await provideTillSettings();
  const notes = await withTransaction(async (tx) => {
    const notes = createRowNotes(tx);
    const head = await queryHead(salesNum, tx);
    if (!head) return notes;
    const totals = billTotals(order, getTillSettings());
    const columns = {
      ...chargeColumns(chargesOf(totals)),
      salesMode: normalizeSalesMode(mode),
      ongkir,
      subtotal: worthBeforeVoucher(totals),
      discount: totals.discountTotal + totals.voucherAmt,
      // It counts as used once somebody pays.
      voucherCode: voucher?.code ?? null,
      grandTotal: totals.total,
      updatedAt: new Date().toISOString(),
    };
    const at = columns.updatedAt;
    const clientId = readText(head.client_id);
    const branchId = readText(head.branchId);
    await followLines(lines, { salesNum, clientId, branchId, at }, notes, tx);
    await tx.run(
      `UPDATE tr_saleshead SET ${Object.keys(columns).map((column) => `${column} = ?`)}, syncDate = NULL
       WHERE salesNum = ?`,
      [...Object.values(columns), salesNum],
    );
    await notes.add("tr_saleshead", salesNum, "update");
    return notes;
  });
  notes.queue();
}

/** Dishes that the kitchen has heard of stay as far as they are, and it is asked for the others. */
async function followLines(
  lines: CartLines,
  sale: SoldBy,
  notes: RowNotes,
  tx: Statements,
): Promise<void> {
  const { salesNum, branchId } = sale;
  const progress = await readProgress(salesNum, tx);
  let added = lines;
  const changed: SoldLine[] = [];
  for (const row of await readSoldLines(salesNum, tx)) {
    const { left, taken } = takePieces(added, [row.line]);
    const [same, ...others] = addPieces([], taken);
    const isKept = same && others.length === 0 && isAlike(same, row.line);
    if (isKept && sumDiscounts([same, ...left]) === sumDiscounts(added)) added = left;
    else changed.push(row);
  }
  for (const { rowId, line } of changed) {
    await returnToStock(line.id, line.qty, branchId, notes, tx);
    await tx.run("DELETE FROM tr_salesmenuextra WHERE salesMenuId = ?", [rowId]);
    await tx.run("DELETE FROM tr_salesmenu WHERE id = ?", [rowId]);
  }
  // Another price or note makes no other dish of it.
  const former = changed.map(({ rowId, line }) => ({ line, progress: progress.get(rowId) }));
  const portions = divideByProgress(added, former);
  const lineIds = await insertLines(
    portions.map(({ line }) => line),
    sale,
    tx,
  );
  const joining = portions.map((portion, index) => ({ ...portion, lineId: lineIds[index] ?? "" }));
  await joinTickets(joining, sale, tx);
  await closeEmptyTickets(salesNum, sale.at, tx);
}

type Portion = { line: CartLine; progress?: Progress | undefined };

/** Each former piece says of one piece how far it is. The others are new to the kitchen. */
function divideByProgress(lines: CartLines, former: readonly Portion[]): Portion[] {
  const known: { id: string; qty: number; progress?: Progress | undefined }[] = [];
  for (const { line, progress } of former) {
    const same = known.find((each) => {
      return each.id === line.id && each.progress?.status === progress?.status;
    });
    if (same) same.qty += line.qty;
    else known.push({ id: line.id, qty: line.qty, progress });
  }
  return lines.flatMap((line) => {
    const portions: Portion[] = [];
    let rest: CartLine | undefined = line;
    for (const pieces of known) {
      if (!rest || pieces.id !== line.id || pieces.qty === 0) continue;
      const { taken, left } = takePieces([rest], [piecesOf(rest, pieces.qty)]);
      for (const part of taken) {
        portions.push({ line: part, progress: pieces.progress });
        pieces.qty -= part.qty;
      }
      rest = left[0];
    }
    return rest ? [...portions, { line: rest }] : portions;
  });
}

const isAlike = (a: CartLine, b: CartLine) =>
  dishKey(a) === dishKey(b) && a.qty === b.qty && (a.discount ?? 0) === (b.discount ?? 0);

const sumDiscounts = (lines: CartLines) =>
  lines.reduce((sum, { discount = 0 }) => sum + discount, 0);
