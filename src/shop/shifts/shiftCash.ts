import { DRAWER_CONDITION } from "../../base/db/branchRows";
import { getDb, initDb, queryFirst, type SqlValue, type Statements } from "../../base/db/database";
import { readNumber, readWhole } from "../../base/reading";
import {
  findNewestShift,
  findOpenShift,
  type Shift,
  shiftCondition,
  shiftParams,
} from "../drawer/shiftLog";
import { isCash } from "../sales/isCash";
import { loadRefundAndVoidCash } from "./refundAndVoidCash";

/**
 * The cash with which a shift began, and the cash that was put into the drawer or taken out since.
 * `calculateExpectedCash` returns how much must be in the drawer.
 */
export type ShiftCash = {
  /**
   * The open shift, which can be closed; null if there is none. The figures are then those of the
   * last shift, or 0 if there was none.
   */
  openShift: Shift | null;
  openingCash: number;
  /** Cash payments, less cash refunds. Refunds of earlier sales are included. */
  cashSales: number;
  /** Petty cash that was put into the drawer. */
  cashIn: number;
  /** Members' top-ups in cash. */
  deposits: number;
  /** Expenses and petty cash that were paid out of the drawer. */
  expenses: number;
};

export const calculateExpectedCash = ({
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

/**
 * Loads the figures of the open shift, else of the last one. Rejects if the database can't be read,
 * since zeros would look like a result.
 */
export async function loadShiftCash(): Promise<ShiftCash> {
  await initDb();
  const open = await findOpenShift();
  const shift = open ?? (await findNewestShift());
  if (!shift) return NO_CASH;
  const totals = await loadPaymentTotals(shift);
  const refundAndVoidCash = await loadRefundAndVoidCash(shift);
  const { expenses, cashIn } = await loadCashMoves(shift);
  return {
    openShift: open,
    openingCash: readWhole(shift.cashInDrawer),
    cashSales: readWhole(
      sumAmounts(totals.filter(({ method }) => isCash(method))) + refundAndVoidCash,
    ),
    cashIn,
    deposits: await loadDeposits(shift),
    expenses,
  };
}

/**
 * The total of a shift's payments by one method. `method`: its name as stored in the database.
 * Refunds are listed as a method called "Refund". `count`: the number of payments.
 */
type MethodTotal = { method: string | null; amount: number; count: number };

/**
 * Adds up the payments of a shift by method, without those of void sales. Each payment counts in
 * the shift in which it was made: guests may share a bill over a change of shifts.
 */
export async function loadPaymentTotals(
  shift: Shift,
  on: Statements = getDb(),
): Promise<MethodTotal[]> {
  const rows = await on.query<MethodTotal>(
    `SELECT payment.paymentMethod AS method, SUM(payment.amount) AS amount, COUNT(*) AS count
     FROM tr_salespayment AS payment JOIN tr_saleshead AS sale ON sale.salesNum = payment.salesNum
     WHERE ${shiftCondition("payment", "COALESCE(payment.createdAt, sale.salesDate)")}
       AND sale.status <> 'void' AND ${DRAWER_CONDITION}
     GROUP BY payment.paymentMethod`,
    [...shiftParams(shift), shift.branchId ?? ""],
  );
  return rows.map(({ method, amount, count }) => ({
    method,
    count,
    amount: readNumber(amount) || 0,
  }));
}

const sumAmounts = (totals: Pick<MethodTotal, "amount">[]) =>
  totals.reduce((sum, { amount }) => sum + amount, 0);

async function loadCashMoves(shift: Shift): Promise<{ expenses: number; cashIn: number }> {
  const row = await queryFirst<Record<"expenses" | "cashIn", SqlValue>>(
    `SELECT -SUM(MIN(amount, 0)) AS expenses, SUM(MAX(amount, 0)) AS cashIn FROM tr_branchexpense
     WHERE ${shiftCondition("tr_branchexpense", "expenseDate")} AND ${DRAWER_CONDITION}`,
    [...shiftParams(shift), shift.branchId ?? ""],
  );
  return { expenses: readWhole(row?.expenses), cashIn: readWhole(row?.cashIn) };
}

/**
 * Returns the members' cash top-ups of a shift. Top-ups of earlier app versions are left out: they
 * have neither a shift nor a payment method.
 */
async function loadDeposits({ id }: Shift): Promise<number> {
  const topUps = await getDb().query<Omit<MethodTotal, "count">>(
    `SELECT paymentMethod AS method, SUM(amount) AS amount FROM tr_memberdeposit
     WHERE shiftId = ? AND trxType = 'topup' GROUP BY paymentMethod`,
    [id],
  );
  return readWhole(sumAmounts(topUps.filter(({ method }) => isCash(method))));
}
