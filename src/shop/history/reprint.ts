import { getDb, initDb, type SqlValue } from "../../base/db/database";
import { readCount, readText, readWhole } from "../../base/reading";
import { whatCounts } from "../orders/handOn";
import type { ReceiptParams } from "../orders/params";
import { type CartLine, itemTotal } from "../sales/cartLine";
import { readSoldLines } from "../sales/storedOrder";
import { getSaleClientId, getSaleTip } from "../sales/storedSales";
import type { HistoryTxn } from "./historyTxn";

/** The receipt of a sale, once more. A void one, or one that is sold elsewhere, as the history lists it. */
export async function reprintParams(txn: HistoryTxn): Promise<ReceiptParams> {
  const { no, total, payment: method, mode, table, discount, owed } = txn;
  const voided = txn.status === "Void";
  const marks = whatCounts({ table, voided, unpaid: owed !== undefined });
  const bill = { no, total, method, mode, ...marks };
  const stored = txn.isForeign || voided ? null : await readStoredBill(no);
  if (stored) return { ...bill, ...stored };
  const clientId = (await getSaleClientId(no)) ?? "";
  return {
    ...{ ...bill, discount, ...whatCounts({ clientId, tip: await getSaleTip(no) }) },
    items: txn.items.map(({ price, ...line }) => ({ ...line, id: line.name, basePrice: price })),
  };
}

/** What the sale comes to, as it stands now; null also when the database can't tell. */
export async function readStoredBill(salesNum: string): Promise<ReceiptParams | null> {
  try {
    await initDb();
    const head = await getDb().queryFirst<Record<string, SqlValue>>(
      `SELECT *, (SELECT infoValue FROM tr_salesinfo AS info
         WHERE info.salesNum = head.salesNum AND infoKey = 'ongkirCut') AS ongkirCut
       FROM tr_saleshead AS head WHERE salesNum = ?`,
      [salesNum],
    );
    if (!head) return null;
    const lines = await readSoldLines(salesNum, getDb());
    return billOf(
      head,
      lines.map(({ line }) => line),
    );
  } catch {
    return null;
  }
}

function billOf(head: Record<string, SqlValue>, items: readonly CartLine[]): ReceiptParams {
  const total = readWhole(head.grandTotal);
  const added = {
    service: readCount(head.serviceCharge),
    feeQEL: readCount(head.platformFee),
    packaging: readCount(head.packaging),
    tip: readCount(head.tip),
    ongkir: readCount(head.ongkir),
    rounding: readWhole(head.rounding),
  };
  const ongkirCut = readCount(head.ongkirCut);
  const gross = items.reduce((sum, line) => sum + itemTotal(line), 0);
  const charges = Object.values(added).reduce((sum, amount) => sum + amount, 0);
  const ownDiscounts = items.reduce((sum, { discount = 0 }) => sum + discount, 0);
  // What the header calls discount no longer fits once a dish was voided or has moved.
  const billDiscount = Math.max(0, gross + charges - ongkirCut - total);
  return {
    ...{ items, total, discount: ownDiscounts + billDiscount },
    ...whatCounts({ ...added, ongkirCut, tax: readCount(head.tax) }),
    ...whatCounts({ voucherCode: readText(head.voucherCode), clientId: readText(head.client_id) }),
  };
}

/** What was given back of a sale that has just been voided. */
export function voidReceiptParams(txn: HistoryTxn, reason: string): ReceiptParams {
  const { no, total, payment: method, items } = txn;
  const voidLines = items
    .filter(({ qty }) => qty > 0)
    .map(({ name, qty, price }) => ({ name, qty, price }));
  return { no, total, method, voidLines, reason, voided: true };
}
