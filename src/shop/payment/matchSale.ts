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
import { addPieces, dishKey, piecesOf, takePieces } from "../moves/cartPieces";
import { billTotals } from "../orders/billTotals";
import { activeLines, type CartLines, countDish, struckLines } from "../orders/lines";
import { getOpenBill } from "../orders/openBill";
import { cashierMode, listSavedBills } from "../orders/savedBills";
import { getTillSettings, provideTillSettings } from "../orders/tillSettings";
import { chargeColumns, readHead } from "../sales/billRecords";
import type { CartLine } from "../sales/cartLine";
import { insertLines, returnToStock, type SoldBy } from "../sales/saleLines";
import { queryHead, readSoldLines, type SoldLine } from "../sales/storedOrder";
import { chargesOf } from "../sales/totals";
import { loadSaleToVoid } from "../voids/saleToVoid";
import { planVoid, type VoidLine } from "../voids/voidPlan";
import { persistVoid, persistVoidDb } from "../voids/voidSale";
import { planBack, type WayBack } from "../voids/waysBack";

/** `back`: how money goes back that was paid for too much. */
type Match = { back: readonly WayBack[] } | "refused" | "unapproved";

type Occasion = {
  /** A supervisor agrees to all that has gone. */
  isApproved?: boolean;
  /**
   * Nobody pays now: the order was saved, with what was voided among its `items`. No money goes back then, and a
   * sale that nobody has paid for is void with its last dish.
   */
  isSaved?: boolean;
};

/**
 * A sale that guests still pay follows its bill as far as nobody is wronged: what a supervisor has taken off the
 * bill is voided in the sale, and a sale of which nothing was paid, such as one that a move has begun, takes
 * whatever the bill has. Callers let one call for a sale end before the next.
 */
export async function matchSale(
  salesNum: string,
  items: CartLines,
  { isApproved = false, isSaved = false }: Occasion,
): Promise<Match> {
  const sale = await loadSaleToVoid(salesNum);
  if (!sale || !isOpenSale(sale)) return "refused";
  // A voucher that was used up for it has paid too.
  const isUnpaid = sale.paid === 0 && sale.voucherCode === "";
  const sold = await withTransaction((tx) => readSoldLines(salesNum, tx));
  const before = sold.map(({ line }) => line);
  const lines = activeLines(items);
  const added = takePieces(lines, before).left;
  const gone = [...new Set(before.map(({ id }) => id))]
    .map((id) => ({ id, qty: countDish(before, id) - countDish(lines, id) }))
    .filter(({ qty }) => qty > 0);
  if (!isUnpaid) {
    if (added.length > 0 || gone.length === 0) return "refused";
    const struck = isSaved ? struckLines(items) : await listStruck(salesNum);
    const isStruck = ({ id, qty }: VoidLine) => qty <= countDish(struck, id);
    if (!isApproved && !gone.every(isStruck)) return "unapproved";
  }
  const back = planBack(sale, planVoid(sale, gone));
  if (isSaved && back.length > 0) return "refused";
  if (lines.length === 0 && (isUnpaid || isSaved)) {
    // Nobody voids an order by asking for it, nor by saving it if a voucher was used up for it.
    if (!isUnpaid || !isSaved) return "refused";
    return (await persistVoidDb(salesNum, tr("voidItem"))).ok ? { back } : "refused";
  }

  // Before any dish goes, or nothing might be left of the sale.
  if (added.length > 0) await sellAs(salesNum, [...before, ...added]);
  if (gone.length > 0 && !(await persistVoid(salesNum, gone, tr("voidItem"))).ok) {
    return "refused";
  }
  if (isUnpaid) await sellAs(salesNum, lines);
  return { back };
}

/** What stands on the bill as voided. */
async function listStruck(salesNum: string): Promise<CartLines> {
  const open = getOpenBill();
  const saved = async () => (await listSavedBills()).find((bill) => bill.salesNum === salesNum);
  const lines = open?.salesNum === salesNum ? open.lines : ((await saved())?.items ?? []);
  return struckLines(lines);
}

/** Nobody has paid yet, so the sale has the lines of its bill, and comes to what they do. */
async function sellAs(salesNum: string, lines: CartLines): Promise<void> {
  await provideTillSettings();
  const notes = await withTransaction(async (tx) => {
    const notes = createRowNotes(tx);
    const head = await queryHead(salesNum, tx);
    if (!head) return notes;
    const { delivery } = readHead(head);
    const mode = cashierMode(readText(head.salesMode).replace("TAKEAWAY", "Take Away"));
    const counted = { lines, mode, voucher: null, ongkir: delivery.ongkir };
    const totals = billTotals(counted, getTillSettings());
    const columns = {
      ...chargeColumns(chargesOf(totals)),
      subtotal: totals.subtotal,
      discount: totals.discountTotal,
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
