/*
 * Makes up past sales and shifts for each branch from its staff, tills and menu. It uses no random
 * numbers: a running count of the sales so far picks the dishes, quantities, order types, payment
 * methods and voids. `createSalesHistory` goes through the days from the oldest to today and
 * passes that count to `createSalesOfDay`. It then gives the sales a cashier, and
 * `createPastShift` sums them up, so the cashier must be set before the shift is made.
 */
import { dbNowInTz } from "../src/base/time/format";
import { tzOffsetMinutes } from "../src/base/time/zone";
import type { Branch } from "./branches";
import { type DemoCatalogue, priceOf } from "./menu/catalogue";
import { type DemoOrder, newOrder } from "./orders";
import { calculateBillTotals } from "./priceSettings";
import { hasOwnerRole, type StaffMember } from "./staff";

/**
 * The example history of all branches: sales and shifts of the last 14 days, and sales of today.
 */
export type DemoSalesHistory = { sales: DemoOrder[]; shifts: DemoPastShift[] };

type DemoPastShift = {
  id: string;
  branchId: string;
  terminalCode: string;
  userId: string;
  name: string;
  /** ISO time, as is `clockOut`. */
  clockIn: string;
  clockOut: string;
  /**
   * Cash in the drawer before the first sale; part of `expectedCash` but not of `totalSales`.
   */
  startCash: number;
  totalSales: number;
  expectedCash: number;
  /**
   * What the cashier found in the drawer: `expectedCash` less the cash that is missing.
   */
  countedCash: number;
};

const DAYS = 14;
const SALES_A_DAY = 23;
/**
 * Minutes after local midnight: 420, which is 07:00.
 */
const OPENING_MINUTE = 7 * 60;
/**
 * With 23 sales, the last comes at most 22 × 37 + 10 = 824 minutes after opening, at 20:44, so a
 * day's sales never run past midnight.
 */
const MINUTES_BETWEEN_SALES = 37;
/**
 * Cash is listed twice so that it pays for half of the sales. `DINE_IN` below is doubled in the
 * same way.
 */
const PAYMENT_METHODS = ["CASH_ON_COUNTER", "QRIS", "CASH_ON_COUNTER", "CARD_ON_COUNTER"];
const ORDER_TYPES = ["DINE_IN", "DINE_IN", "TAKEAWAY"];

export function createSalesHistory(
  branches: Branch[],
  staff: StaffMember[],
  catalogue: DemoCatalogue,
): DemoSalesHistory {
  const history: DemoSalesHistory = { sales: [], shifts: [] };
  for (const branch of branches) {
    const cashiers = staff.filter(
      (each) => !hasOwnerRole(each) && each.branchIds.includes(branch.id),
    );
    for (let daysAgo = DAYS; daysAgo >= 0; daysAgo -= 1) {
      // The length is read before the day's sales are added, so the count runs on without gaps or
      // repeats: 0 to 22 for the first day, 23 to 45 for the next.
      const sales = createSalesOfDay(branch, catalogue, daysAgo, history.sales.length);
      if (daysAgo === 0) {
        const now = new Date().toISOString();
        // Both times are ISO text in UTC of the same length, so comparing the text compares the
        // times. Sales that would come later today are dropped.
        const soFar = sales.filter(({ createdAt }) => createdAt < now);
        // Today's sales are those of the last cashier in the branch's list, because whoever tries
        // the app most likely signs in as the first.
        for (const sale of soFar) sale.userId = cashiers.at(-1)?.id ?? "";
        history.sales.push(...soFar);
        // Today gets no shift record, since its sales are still going on.
        continue;
      }
      // Of 23 sales, the first shift gets 12 and the second 11.
      const half = Math.ceil(sales.length / 2);
      const shifts = [sales.slice(0, half), sales.slice(half)];
      shifts.forEach((sold, index) => {
        // The cashiers take turns. With two of them, 14 days ago starts with the first and 13 days
        // ago with the second. Without cashiers the index is NaN, and the sales get an empty user
        // ID.
        const cashier = cashiers[(daysAgo + index) % cashiers.length];
        for (const sale of sold) sale.userId = cashier?.id ?? "";
        history.shifts.push(createPastShift(branch, sold, index));
      });
      history.sales.push(...sales);
    }
  }
  return history;
}

function createSalesOfDay(
  branch: Branch,
  { items }: DemoCatalogue,
  daysAgo: number,
  soldBefore: number,
): DemoOrder[] {
  const { id: branchId, terminals, timezone } = branch;
  const offered = items.filter((item) => item.branchId === branchId && item.isActive);
  const tills = terminals.filter(({ tag }) => ["kasir", "full_access"].includes(tag));
  // Today's sales belong to the branch's last suitable till and earlier ones to its first; without
  // such a till, the code is empty.
  const terminalCode = (daysAgo === 0 ? tills.at(-1) : tills[0])?.code ?? "";
  const tablePrefix = branch.currency === "IDR" ? "A" : "";
  // The date is that of the branch's time zone. At 01:00 in a zone seven hours ahead, UTC would
  // still give the day before.
  const day = dbNowInTz(new Date(Date.now() - daysAgo * 86_400_000), timezone).slice(0, 10);
  const midnight = new Date(`${day}T00:00:00Z`);
  // Turns the local opening time into UTC by taking off the zone's offset. At an offset of 420
  // minutes, 07:00 is 420 - 420 = 0, midnight UTC. If no offset is found, the time counts as UTC.
  const opensAt =
    midnight.getTime() + (OPENING_MINUTE - (tzOffsetMinutes(midnight, timezone) ?? 0)) * 60_000;

  return Array.from({ length: SALES_A_DAY }, (_, index) => {
    const count = soldBefore + index;
    // A sale has one to four lines. Count 6 gives 1 + 6 % 4 = 3 lines with the quantities 1, 2 and
    // 1.
    const lines = Array.from({ length: 1 + (count % 4) }, (_line, line) => {
      // The remainder keeps the index within the menu: with 50 items, count 6 picks 2, 43 and 34.
      // For an empty menu the index is NaN, which leads to the error below.
      const item = offered[(count * 17 + line * 41) % offered.length];
      if (!item) throw new Error(`Nothing is sold in ${branchId}.`);
      return {
        menuId: item.id,
        name: item.name,
        quantity: 1 + ((count + line) % 2),
        unitPrice: priceOf(item),
        notes: "",
      };
    });
    const gross = lines.reduce((sum, { quantity, unitPrice }) => sum + quantity * unitPrice, 0);
    const { total } = calculateBillTotals(gross, branch);
    // Adds up to 10 minutes to the steps of 37, so the times look uneven but still rise. The
    // shifts rely on that order for their start and end.
    const minutes = index * MINUTES_BETWEEN_SALES + (count % 11);
    const createdAt = new Date(opensAt + minutes * 60_000).toISOString();
    const number = `${day.replaceAll("-", "")}-${String(index + 1).padStart(4, "0")}`;
    // One sale in 53 is void, beginning with count 52. It keeps its payment but gets a refund of
    // the full total, none of it in cash.
    const isVoid = count % 53 === 52;
    const orderType = ORDER_TYPES[count % ORDER_TYPES.length] ?? "";
    return newOrder({
      id: 101 + count,
      branchId,
      source: "POS",
      orderNumber: `TRX-${branchId}-${terminalCode}-${number}-9C1E`,
      clientId: `${branchId}-${number}`,
      terminalCode,
      orderType,
      tableNumber: orderType === "DINE_IN" ? `${tablePrefix}${1 + (count % 4)}` : "",
      status: isVoid ? "CANCELLED" : "COMPLETED",
      items: lines,
      total,
      createdAt,
      paymentStatus: isVoid ? "VOIDED" : "PAID",
      payments: [
        {
          method: PAYMENT_METHODS[count % PAYMENT_METHODS.length] ?? "",
          amount: total,
          tip: 0,
          paidAt: createdAt,
        },
      ],
      refunds: isVoid ? [{ amount: total, cash: 0 }] : [],
    });
  });
}

/**
 * Makes the record of a finished shift from its sales. In some shifts, a little cash is missing.
 */
function createPastShift(branch: Branch, sold: DemoOrder[], index: number): DemoPastShift {
  const first = sold[0];
  // Void sales count neither towards the shift's total nor towards its cash.
  const paid = sold.filter(({ paymentStatus }) => paymentStatus === "PAID");
  const sum = (orders: DemoOrder[]) => orders.reduce((total, order) => total + order.total, 0);
  const isRupiah = branch.currency === "IDR";
  const startCash = isRupiah ? 300_000 : 200;
  // Looking at the first payment is enough, because the sales made above have exactly one.
  const inCash = paid.filter(({ payments }) => payments[0]?.method === "CASH_ON_COUNTER");
  const expectedCash = startCash + sum(inCash);
  // Cash is missing when the number of paid sales is a multiple of 5. Full shifts have 12 or 11,
  // so this happens in a second shift with one void sale, which leaves 10.
  const missing = paid.length % 5 === 0 ? (isRupiah ? 2000 : 2) : 0;
  return {
    id: `${first?.clientId}-shift`,
    branchId: branch.id,
    terminalCode: first?.terminalCode ?? "",
    userId: first?.userId ?? "",
    name: (isRupiah ? ["Pagi", "Sore"] : ["Morning", "Evening"])[index] ?? "",
    clockIn: first?.createdAt ?? "",
    clockOut: sold.at(-1)?.createdAt ?? "",
    startCash,
    totalSales: sum(paid),
    expectedCash,
    countedCash: expectedCash - missing,
  };
}
