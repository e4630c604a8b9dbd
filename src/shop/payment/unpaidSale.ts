import {
  createTransactionOutbox,
  type TransactionOutbox,
} from "../../backend/outbox/transactionOutbox";
import { type Statements, withTransaction } from "../../base/db/database";
import { isOpenSale } from "../../base/db/openSales";
import { tr } from "../../base/i18n/lookup";
import { readText } from "../../base/reading";
import {
  type DishProgress,
  loadDishProgress,
  putOnTickets,
  voidEmptyTickets,
} from "../kitchen/dishTickets";
import { billTotals, hasSameCharges, worthBeforeVoucher } from "../orders/billTotals";
import { addPieces, dishKey, reduceToPieces, takePieces } from "../orders/cartPieces";
import { activeLines, type CartLines, countDish } from "../orders/lines";
import type { PricedOrder } from "../orders/order";
import { getTillSettings, loadTillSettingsOnce } from "../orders/tillSettings";
import type { CartLine } from "../sales/cartLine";
import { chargeColumns, type TypedFees } from "../sales/guestsAndCharges";
import { insertLines, returnToStock, type SaleRef } from "../sales/saleLines";
import { normalizeSalesMode, toCashierMode } from "../sales/saleNames";
import { querySaleHead, readSoldLines, type SoldLine } from "../sales/storedOrder";
import { findOpenSale } from "../sales/storedSales";
import { chargesOf } from "../sales/totals";
import { hasNoPayment } from "../voids/removedSoldLines";
import { loadSaleToVoid } from "../voids/saleToVoid";
import { persistVoid, persistVoidDb } from "../voids/voidSale";
import { hasSameDishes } from "./sameDishes";

export type ModeAndFees = Pick<PricedOrder, "mode"> & TypedFees;

/** An order whose sale isn't paid yet. Without a mode or a typed fee, the sale keeps its own. */
export type UnpaidOrder = Pick<PricedOrder, "lines" | "voucher"> & Partial<ModeAndFees>;

/**
 * Changes a sale that nobody has paid yet, so that it matches its order. Such a sale exists, for
 * example, after dishes were moved to another table. Returns whether there was such a sale and it
 * matches now. `isSaved`: the order was saved, not opened for payment. Only then is the sale voided
 * if the order has no dishes left. Don't run two calls for one sale at the same time.
 */
export async function updateUnpaidSale(
  salesNum: string,
  given: UnpaidOrder,
  isSaved = false,
): Promise<boolean> {
  const sale = await loadSaleToVoid(salesNum);
  if (!sale || !isOpenSale(sale) || !hasNoPayment(sale)) return false;
  const sold = await withTransaction((tx) => readSoldLines(salesNum, tx));
  const before = sold.map(({ line }) => line);
  const lines = activeLines(given.lines);
  const open = await findOpenSale(salesNum);
  const order = {
    lines,
    voucher: given.voucher,
    mode: given.mode ?? toCashierMode(open?.salesMode ?? ""),
    ongkir: given.ongkir ?? open?.ongkir ?? 0,
  };
  // A sale that was made by moving dishes has no charges yet.
  if (open && hasSameCharges(open, order) && hasSameDishes(before, lines)) return true;
  // Opening an empty order for payment must not void its sale.
  if (lines.length === 0) {
    return isSaved && (await persistVoidDb(salesNum, tr("voidItem"))).ok;
  }
  const added = takePieces(lines, before).left;
  const removed = [...new Set(before.map(({ id }) => id))]
    .map((id) => ({ id, qty: countDish(before, id) - countDish(lines, id) }))
    .filter(({ qty }) => qty > 0);
  // Adds new dishes before it voids others. Otherwise the void could end the sale, because no dish
  // is left or because the voucher covers the rest.
  if (added.length > 0 || open?.voucherCode)
    await writeOrderToSale(salesNum, { ...order, lines: [...before, ...added], voucher: null });
  if (removed.length > 0 && !(await persistVoid(salesNum, removed, tr("voidItem"))).ok)
    return false;
  await writeOrderToSale(salesNum, order);
  return true;
}

/** Gives an unpaid sale the lines, charges and total of its order. */
async function writeOrderToSale(salesNum: string, order: PricedOrder): Promise<void> {
  const { lines, voucher, mode, ongkir } = order;
  await loadTillSettingsOnce();
  await withTransaction(async (tx) => {
    const outbox = createTransactionOutbox(tx);
    const head = await querySaleHead(salesNum, tx);
    if (!head) return;
    const totals = billTotals(order, getTillSettings());
    const columns = {
      ...chargeColumns(chargesOf(totals)),
      salesMode: normalizeSalesMode(mode),
      ongkir,
      subtotal: worthBeforeVoucher(totals),
      discount: totals.discountTotal + totals.voucherAmt,
      // The voucher counts as used once somebody pays.
      voucherCode: voucher?.code ?? null,
      grandTotal: totals.total,
      updatedAt: new Date().toISOString(),
    };
    const at = columns.updatedAt;
    const clientId = readText(head.client_id);
    const branchId = readText(head.branchId);
    await replaceSaleLines(lines, { salesNum, clientId, branchId, at }, outbox, tx);
    await tx.run(
      `UPDATE tr_saleshead SET ${Object.keys(columns).map((column) => `${column} = ?`)}, syncDate = NULL
       WHERE salesNum = ?`,
      [...Object.values(columns), salesNum],
    );
    await outbox.add("tr_saleshead", salesNum, "update");
  });
}

/**
 * Gives a sale the lines of its order. Dishes that the kitchen already has keep their progress;
 * only new ones are sent to it.
 */
async function replaceSaleLines(
  lines: CartLines,
  sale: SaleRef,
  outbox: TransactionOutbox,
  tx: Statements,
): Promise<void> {
  const { salesNum, branchId } = sale;
  const progress = await loadDishProgress(salesNum, tx);
  let added = lines;
  const changed: SoldLine[] = [];
  for (const row of await readSoldLines(salesNum, tx)) {
    const { left, taken } = takePieces(added, [row.line]);
    const [same, ...others] = addPieces([], taken);
    const isUnchanged = same && others.length === 0 && isSameLine(same, row.line);
    if (isUnchanged && sumDiscounts([same, ...left]) === sumDiscounts(added)) added = left;
    else changed.push(row);
  }
  for (const { rowId, line } of changed) {
    await returnToStock(line.id, line.qty, branchId, outbox, tx);
    await tx.run("DELETE FROM tr_salesmenuextra WHERE salesMenuId = ?", [rowId]);
    await tx.run("DELETE FROM tr_salesmenu WHERE id = ?", [rowId]);
  }
  // For the kitchen, a dish with another price or note is still the same dish.
  const former = changed.map(({ rowId, line }) => ({ line, progress: progress.get(rowId) }));
  const portions = divideByProgress(added, former);
  const lineIds = await insertLines(
    portions.map(({ line }) => line),
    sale,
    tx,
  );
  const linesForTickets = portions.map((portion, index) => ({
    ...portion,
    lineId: lineIds[index] ?? "",
  }));
  await putOnTickets(linesForTickets, sale, tx);
  await voidEmptyTickets(salesNum, sale.at, tx);
}

type Portion = { line: CartLine; progress?: DishProgress | undefined };

/**
 * Divides the lines by how far the kitchen is with them. `former`: the lines that they replace.
 * Each piece of a former line passes its progress on to one piece of the same dish. All other
 * pieces are new to the kitchen.
 */
function divideByProgress(lines: CartLines, former: readonly Portion[]): Portion[] {
  const formerPieces: { id: string; qty: number; progress?: DishProgress | undefined }[] = [];
  for (const { line, progress } of former) {
    const same = formerPieces.find((each) => {
      return each.id === line.id && each.progress?.status === progress?.status;
    });
    if (same) same.qty += line.qty;
    else formerPieces.push({ id: line.id, qty: line.qty, progress });
  }
  return lines.flatMap((line) => {
    const portions: Portion[] = [];
    let rest: CartLine | undefined = line;
    for (const pieces of formerPieces) {
      if (!rest || pieces.id !== line.id || pieces.qty === 0) continue;
      const { taken, left } = takePieces([rest], [reduceToPieces(rest, pieces.qty)]);
      for (const part of taken) {
        portions.push({ line: part, progress: pieces.progress });
        pieces.qty -= part.qty;
      }
      rest = left[0];
    }
    return rest ? [...portions, { line: rest }] : portions;
  });
}

const isSameLine = (a: CartLine, b: CartLine) =>
  dishKey(a) === dishKey(b) && a.qty === b.qty && (a.discount ?? 0) === (b.discount ?? 0);

const sumDiscounts = (lines: CartLines) =>
  lines.reduce((sum, { discount = 0 }) => sum + discount, 0);
