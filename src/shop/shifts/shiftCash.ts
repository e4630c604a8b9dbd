import { IN_DRAWER_OF_BRANCH } from "../../base/db/branchRows";
import { getDb, initDb, queryFirst, type SqlValue, type Statements } from "../../base/db/database";
import { readNumber, readWhole } from "../../base/reading";
import {
  findNewestShift,
  findShiftToClose,
  inShift,
  isInShift,
  type Shift,
} from "../drawer/shiftLog";
import { isCash } from "../sales/isCash";
import { loadRefundedCash } from "./refundedCash";

/** What should lie in the drawer at the end of a shift. */
export type ShiftCash = {
  /** null when none can be closed: the figures are those of the last one. */
  openShift: Shift | null;
  openingCash: number;
  /** Less what was given back of them, and of earlier sales. */
  cashSales: number;
  /** Petty cash that was paid in. */
  cashIn: number;
  /** What members have paid in. */
  deposits: number;
  /** Whatever was paid out of the drawer. */
  expenses: number;
};

export const expectedCash = ({
  openingCash,
  cashSales,
  cashIn,
  deposits,
  expenses,
}: ShiftCash): number => openingCash + cashSales + cashIn + deposits - expenses;

const NO_CASH: ShiftCash = {
  openShift: null,
  openingCash: 0,
  cashSales: 0,
  cashIn: 0,
  deposits: 0,
  expenses: 0,
};

/** Rejects when the database can't be read: zeros would look like a result. */
export async function loadShiftCash(): Promise<ShiftCash> {
  await initDb();
  const open = await findShiftToClose();
  const shift = open ?? (await findNewestShift());
  if (!shift) return NO_CASH;
  const tenders = await loadTenders(shift);
  const refunded = await loadRefundedCash(shift);
  const { expenses, cashIn } = await loadCashMoves(shift);
  return {
    openShift: open,
    openingCash: readWhole(shift.cashInDrawer),
    cashSales: readWhole(sumOf(tenders.filter(({ method }) => isCash(method))) + refunded),
    cashIn,
    deposits: await loadDeposits(shift),
    expenses,
  };
}

/** What was paid in a shift by one method, as it is stored. */
type MethodTotal = { method: string | null; amount: number; count: number };

/**
 * Each payment counts when it was made, not when its bill was begun: guests may share a bill over a change
 * of shifts. Those of void sales don't count.
 */
export async function loadTenders(shift: Shift, on: Statements = getDb()): Promise<MethodTotal[]> {
  const rows = await on.query<MethodTotal>(
    `SELECT payment.paymentMethod AS method, SUM(payment.amount) AS amount, COUNT(*) AS count
     FROM tr_salespayment AS payment JOIN tr_saleshead AS sale ON sale.salesNum = payment.salesNum
     WHERE ${isInShift("payment", "COALESCE(payment.createdAt, sale.salesDate)")}
       AND sale.status <> 'void' AND ${IN_DRAWER_OF_BRANCH}
     GROUP BY payment.paymentMethod`,
    [...inShift(shift), shift.branchId ?? ""],
  );
  return rows.map(({ method, amount, count }) => ({
    method,
    count,
    amount: readNumber(amount) || 0,
  }));
}

const sumOf = (tenders: MethodTotal[]) => tenders.reduce((sum, { amount }) => sum + amount, 0);

async function loadCashMoves(shift: Shift): Promise<{ expenses: number; cashIn: number }> {
  const row = await queryFirst<Record<"expenses" | "cashIn", SqlValue>>(
    `SELECT -SUM(MIN(amount, 0)) AS expenses, SUM(MAX(amount, 0)) AS cashIn FROM tr_branchexpense
     WHERE ${isInShift("tr_branchexpense", "expenseDate")} AND ${IN_DRAWER_OF_BRANCH}`,
    [...inShift(shift), shift.branchId ?? ""],
  );
  return { expenses: readWhole(row?.expenses), cashIn: readWhole(row?.cashIn) };
}

/** Deposits from before they named their shift say nothing of how they were paid either. */
async function loadDeposits({ id }: Shift): Promise<number> {
  const topUps = await getDb().query<MethodTotal>(
    `SELECT paymentMethod AS method, SUM(amount) AS amount FROM tr_memberdeposit
     WHERE shiftId = ? AND trxType = 'topup' GROUP BY paymentMethod`,
    [id],
  );
  return readWhole(sumOf(topUps.filter(({ method }) => isCash(method))));
}
