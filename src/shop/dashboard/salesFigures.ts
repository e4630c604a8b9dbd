import { BRANCH_CONDITION } from "../../base/db/branchRows";
import { query } from "../../base/db/database";
import { readWhole } from "../../base/reading";
import { roundHalfUp } from "../../base/rounding";
import { dayFromToday, localDayOf } from "../../base/time/days";
import { getBranchId } from "../../session/binding";
import { loadSalesByMethod } from "../recap/salesByMethod";

type DaySum = { total: number; trx: number };

/** One day of the week's chart. */
export type DayPoint = {
  /** The date as YYYY-MM-DD. */
  d: string;
  /** The date as DD/MM. */
  label: string;
  /** The amount of the day's paid sales. `c`: their number. */
  t: number;
  c: number;
  today: boolean;
};

/**
 * The payments of today's paid sales with one method, less refunds. `m`: the method, `n`: the
 * number of sales, `t`: the amount. A method with more refunds than payments is left out.
 */
export type PayMixSlice = { m: string; n: number; t: number };

export type SalesFigures = {
  today: DaySum;
  yesterday: DaySum;
  /** Today and the six days before it, oldest first. */
  week: DayPoint[];
  payMix: PayMixSlice[];
};

type PaidSale = { salesDate: string; grandTotal: number | null };

export async function loadSalesFigures(): Promise<SalesFigures> {
  // Stored times are in UTC or without a time zone, so the query also reads the days before and
  // after. `localDayOf` then finds the day of each sale. A range of dates, unlike a computed day,
  // can use the index.
  const sales = await query<PaidSale & { salesNum: string; paymentMethod: string | null }>(
    `SELECT salesNum, salesDate, grandTotal, paymentMethod FROM tr_saleshead
     WHERE salesDate >= ? AND salesDate < ? AND status = 'paid' AND ${BRANCH_CONDITION}`,
    [dayFromToday(-7), dayFromToday(2), getBranchId()],
  );
  const today = dayFromToday(0);
  const methods = await loadSalesByMethod(
    sales.filter(({ salesDate }) => localDayOf(salesDate) === today),
  );
  return {
    ...sumSalesByDay(sales, (days) => dayFromToday(days)),
    payMix: methods
      .filter(({ total }) => total >= 0)
      .map(({ nama: m, trx: n, total: t }) => ({ m, n, t })),
  };
}

/** Adds up the sales by day. `dayOf` returns the date that is this many days from today. */
export function sumSalesByDay(
  sales: readonly PaidSale[],
  dayOf: (daysFromToday: number) => string,
): Omit<SalesFigures, "payMix"> {
  const sums = new Map<string, DaySum>();
  for (const { salesDate, grandTotal } of sales) {
    const amount = Number(grandTotal) || 0;
    const day = localDayOf(salesDate);
    const sum = sums.get(day) ?? { total: 0, trx: 0 };
    sums.set(day, { total: sum.total + amount, trx: sum.trx + 1 });
  }
  const sumOf = (day: string) => sums.get(day) ?? { total: 0, trx: 0 };
  return {
    today: sumOf(dayOf(0)),
    yesterday: sumOf(dayOf(-1)),
    week: [-6, -5, -4, -3, -2, -1, 0].map((days) => {
      const d = dayOf(days);
      const [, month, date] = d.split("-");
      const { total, trx } = sumOf(d);
      return { d, label: `${date}/${month}`, t: total, c: trx, today: days === 0 };
    }),
  };
}

export function averageSale({ total, trx }: DaySum): number {
  return trx > 0 ? roundHalfUp(total / trx) : 0;
}

/**
 * By how many percent today's sales are above yesterday's; null unless yesterday's total was above
 * 0.
 */
export function salesGrowthPercent(yesterday: DaySum, today: DaySum): number | null {
  if (yesterday.total <= 0) return null;
  return roundHalfUp(((today.total - yesterday.total) / yesterday.total) * 100);
}

/**
 * The highest stock at which the dashboard lists a dish as low. `stored`: the setting, as it is
 * stored. If it is missing or 0, the limit is 5.
 */
export function lowStockLimit(stored: unknown): number {
  return Math.max(0, readWhole(stored) || 5);
}
