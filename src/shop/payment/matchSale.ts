import { createRowNotes } from "../../backend/outbox/rowNotes";
import { withTransaction } from "../../base/db/database";
import { tr } from "../../base/i18n/lookup";
import { readText } from "../../base/reading";
import { inTurn } from "../../base/turns";
import { takePieces } from "../moves/cartPieces";
import { billTotals } from "../orders/billTotals";
import { activeLines, type CartLines, countDish } from "../orders/lines";
import { getOpenBill } from "../orders/openBill";
import { cashierMode, listSavedBills } from "../orders/savedBills";
import { getTillSettings, provideTillSettings } from "../orders/tillSettings";
import { chargeColumns, readHead, toSaleFields } from "../sales/billRecords";
import { insertLines } from "../sales/saleLines";
import { queryHead, readSoldLines } from "../sales/storedOrder";
import { loadSaleToVoid } from "../voids/saleToVoid";
import { planVoid } from "../voids/voidPlan";
import { persistVoid } from "../voids/voidSale";
import { planBack, type WayBack } from "../voids/waysBack";

/**
 * A sale that guests still pay follows its bill as far as nobody is wronged: what a supervisor has taken off the
 * bill is voided in the sale, and a sale of which nothing was paid, such as one that a move has begun, takes
 * whatever the bill has. Gives how money goes back that was paid for too much; null when nothing was changed.
 */
export function matchSale(salesNum: string, items: CartLines): Promise<readonly WayBack[] | null> {
  return inTurn(`match ${salesNum}`, async () => {
    const sale = await loadSaleToVoid(salesNum);
    if (sale?.status !== "open") return null;
    const isUnpaid = sale.paid === 0;
    const sold = await withTransaction((tx) => readSoldLines(salesNum, tx));
    const before = sold.map(({ line }) => line);
    const lines = activeLines(items);
    const added = takePieces(lines, before).left;
    if (added.length > 0 && !isUnpaid) return null;

    const struck = isUnpaid ? [] : await listStruck(salesNum);
    const gone = [...new Set(before.map(({ id }) => id))]
      .map((id) => ({ id, qty: countDish(before, id) - countDish(lines, id) }))
      .filter(({ qty }) => qty > 0);
    const isAllowed = ({ id }: { id: string }) =>
      isUnpaid || (struck.includes(id) && countDish(lines, id) === 0);
    if (!gone.every(isAllowed)) return null;

    if (added.length > 0) await takeDishes(salesNum, added, lines);
    if (gone.length === 0) return added.length > 0 ? [] : null;
    const back = planBack(sale, planVoid(sale, gone));
    const { ok } = await persistVoid(salesNum, gone, tr("voidItem"));
    if (ok && isUnpaid) await takeDishes(salesNum, [], lines);
    return ok ? back : null;
  });
}

/** The dishes that stand on the bill as voided. */
async function listStruck(salesNum: string): Promise<string[]> {
  const open = getOpenBill();
  const saved = async () => (await listSavedBills()).find((bill) => bill.salesNum === salesNum);
  const lines = open?.salesNum === salesNum ? open.lines : ((await saved())?.items ?? []);
  return lines.filter(({ voided }) => voided).map(({ id }) => id);
}

/** Nobody has paid yet, so the sale comes to what its bill does. */
async function takeDishes(salesNum: string, added: CartLines, lines: CartLines): Promise<void> {
  await provideTillSettings();
  const notes = await withTransaction(async (tx) => {
    const notes = createRowNotes(tx);
    const head = await queryHead(salesNum, tx);
    if (!head) return notes;
    const { guests, delivery } = readHead(head);
    const mode = cashierMode(readText(head.salesMode).replace("TAKEAWAY", "Take Away"));
    const counted = { lines, mode, voucher: null, ongkir: delivery.ongkir };
    const totals = billTotals(counted, getTillSettings());
    const { service, taxIncl: tax, feeQEL, packaging, rounding } = totals;
    const charges = { service, tax, feeQEL, packaging, rounding };
    const columns = {
      ...chargeColumns(toSaleFields({ guests, charges, delivery })),
      subtotal: totals.subtotal,
      discount: totals.discountTotal,
      grandTotal: totals.total,
      updatedAt: new Date().toISOString(),
    };
    const at = columns.updatedAt;
    const clientId = readText(head.client_id);
    const branchId = readText(head.branchId);
    await insertLines(added, { salesNum, clientId, branchId, at }, tx);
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
