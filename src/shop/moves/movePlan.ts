/**
 * Checks whether dishes can be moved from one stored sale to another, and calculates the totals of
 * both sales after the move.
 */

import type { SqlValue, Statements } from "../../base/db/database";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { type TextKey, tr } from "../../base/i18n/lookup";
import { rp } from "../../base/money/format";
import { readText, readWhole } from "../../base/reading";
import { roundHalfUp } from "../../base/rounding";
import { type BillAmounts, divideBillAmounts } from "../orders/divideBillAmounts";
import { getTillSettings } from "../orders/tillSettings";
import { countPaymentTimes } from "../sales/salePayments";
import { priceOfQty, type SaleLineRow } from "./movedLines";

export type CheckedMoveRequest = {
  from: string;
  /** The number of the sale that gets the dishes; empty if it doesn't have one yet. */
  to: string;
  tableNo: string;
  /** The ids of the lines to move, each with its number of pieces. */
  wanted: ReadonlyMap<string, number>;
};

/** A row of `tr_saleshead`. */
export type SaleHead = Readonly<Record<string, SqlValue>>;

export type MovePlan = {
  source: SaleHead;
  /** The sale that gets the dishes; null if the move creates it. */
  target: SaleHead | null;
  moves: { line: SaleLineRow; qty: number }[];
  /**
   * Whether all dishes of the sale move, and don't join another sale. The sale then continues under
   * a new number, with its payments.
   */
  isWholeSale: boolean;
  money: { source: BillAmounts; target: BillAmounts };
  /**
   * Whether some dishes stay on the sale, and the payments cover them. False if nothing was paid,
   * even if a voucher covers them.
   */
  isPaidOff: boolean;
};

/**
 * Plans the move. Rejects with a message for the user if the move isn't possible. Call
 * `loadTillSettingsOnce` first.
 */
export async function planMove(request: CheckedMoveRequest, on: Statements): Promise<MovePlan> {
  const { from, to, wanted } = request;
  const source = await readSaleRow(from, on);
  if (!source) throw refusal("mov_no_source", from);
  if (source.status === "paid") throw refusal("mov_paid_source", from);
  if (source.status === "void") throw refusal("mov_void_source", from);
  const lines = await readSaleLineRows(from, on);
  const chosen = [...wanted].flatMap(([id, qty]) => {
    const line = lines.find((row) => row.id === id);
    return line ? [{ line, qty: Math.min(qty, line.qty) }] : [];
  });
  if (chosen.length === 0) throw new Error(tr("mov_not_there"));

  if (to === from) throw new Error(tr("mov_same_bill"));
  const target = to === "" ? null : await readSaleRow(to, on);
  if (target?.status === "paid") throw refusal("mov_paid_target", to);
  if (target?.status === "void") throw refusal("mov_void_target", to);
  const moves = chosen.filter(({ qty }) => qty > 0);
  if (moves.length === 0) throw new Error(tr("mov_none_moved"));

  // Voided dishes stay on the sale as lines with a quantity of 0.
  const isEverythingMoved = lines.every(({ id, qty }) => qty <= 0 || (wanted.get(id) ?? 0) >= qty);
  const isWholeSale = isEverythingMoved && !target;
  const paid = readWhole(source.paidAmount);
  const sourceBill: SourceBill = {
    total: readWhole(source.grandTotal),
    paid,
    visits: await countPaymentTimes(from, on),
    staying: lines.filter(({ id, qty }) => qty > (wanted.get(id) ?? 0)),
  };
  const worth = {
    moved: sum(moves.map(({ line, qty }) => priceOfQty(line, qty))),
    all: sum(lines.map(({ subtotal }) => subtotal)),
  };
  const money = divideBillAmounts(source, target ?? {}, worth, (moved) =>
    isEverythingMoved ? moved : roundMovedPrice(moved, sourceBill),
  );
  const remaining = money.source.grandTotal;
  if (remaining < paid && !isWholeSale)
    throw new Error(fillPlaceholders(tr("mov_paid_stays"), { paid: rp(paid) }));
  const isPaidOff =
    !isEverythingMoved &&
    paid > 0 &&
    remaining === paid &&
    remaining < readWhole(source.grandTotal);
  return { source, target, moves, isWholeSale, money, isPaidOff };
}

type SourceBill = {
  total: number;
  paid: number;
  /**
   * How many times guests have paid or got a refund. Each of these amounts was rounded separately.
   */
  visits: number;
  /** The lines of which at least one piece stays. */
  staying: readonly SaleLineRow[];
};

/**
 * Rounds the price of the moved dishes as a bill is rounded. If only a rounding difference would
 * stay due for the remaining dishes, the moved dishes get the whole unpaid amount.
 */
function roundMovedPrice(worth: number, { total, paid, visits, staying }: SourceBill): number {
  const { roundStep } = getTillSettings();
  const rest = total - paid;
  const remaining = rest - worth;
  const prices = staying.map(({ subtotal, qty }) => subtotal / qty).filter((price) => price > 0);
  const isRounding =
    Math.abs(remaining) < roundStep * Math.max(1, visits) && remaining < Math.min(...prices);
  if (isRounding) return rest;
  return Math.min(remaining < 0 ? total : rest, roundHalfUp(worth / roundStep) * roundStep);
}

const refusal = (key: TextKey, bill: string) => new Error(fillPlaceholders(tr(key), { bill }));

const sum = (amounts: number[]) => amounts.reduce((total, amount) => total + amount, 0);

function readSaleRow(salesNum: string, on: Statements): Promise<SaleHead | null> {
  return on.queryFirst("SELECT * FROM tr_saleshead WHERE salesNum = ?", [salesNum]);
}

export function readSaleLineRows(salesNum: string, on: Statements): Promise<SaleLineRow[]> {
  return on.query<SaleLineRow>(
    `SELECT id, menuId, menuName, COALESCE(qty, 0) AS qty, COALESCE(price, 0) AS price,
       COALESCE(discount, 0) AS discount, COALESCE(subtotal, 0) AS subtotal, note, stationId, status
     FROM tr_salesmenu WHERE salesNum = ?`,
    [salesNum],
  );
}

/** The client id of a sale, by which the backend recognises it; empty if the sale has none. */
export const clientIdOf = (bill: SaleHead | null) => readText(bill?.client_id).trim();
