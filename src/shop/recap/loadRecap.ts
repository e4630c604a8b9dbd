import { BRANCH_CONDITION } from "../../base/db/branchRows";
import { initDb, query, queryFirst, type SqlValue } from "../../base/db/database";
import { tr } from "../../base/i18n/lookup";
import { readCount, readWhole } from "../../base/reading";
import { DAY_MS } from "../../base/time/days";
import { fmtStoredTimeInTz } from "../../base/time/format";
import { withoutEmptyFields } from "../../base/withoutEmptyFields";
import { getBranchId } from "../../session/binding";
import { getSession } from "../../session/session";
import { loadKnownName } from "../../staff/signIn/localUser";
import { type ReceiptCharges, sumOfReceiptCharges } from "../receipt/charges";
import { findDiscountAndOther, readChargesOfHead } from "../receipt/storedReceipt";
import { CHARGE_COLUMNS } from "../sales/guestsAndCharges";
import { holderName } from "../shifts/staffNames";
import { type Period, type RecapRange, rangeBounds } from "./range";
import { addToRow, type RecapRow, sortRows } from "./recapRows";
import { loadSalesByMethod } from "./salesByMethod";

/**
 * The branch's sales in a period, as far as this device has them. Expenses and voided dishes are
 * only those that were entered on this device. Amounts are whole units of the currency.
 */
export type RecapData = {
  gross: number;
  trx: number;
  expense: number;
  /** The part of `expense` that was petty cash. */
  pettyCash: number;
  byMethod: RecapRow[];
  byMenu: SoldDishRow[];
  customMenu: SoldDishRow[];
  byCat: SoldDishRow[];
  /** The charges and discounts between the price of the dishes and `gross`. */
  charges: ReceiptCharges;
  byMode: RecapRow[];
  byUser: RecapRow[];
  /** The vouchers that have reduced a sale's total. `total`: the discount, as a negative amount. */
  promo: RecapRow[];
  cancelled: { nama: string; qty: number; alasan: string }[];
  /**
   * The times of the branch's latest shift, even if the recap is about an earlier day.
   * `shiftLabel`: the shift's name and its cashier.
   */
  hours: string;
  shiftLabel: string;
};

export type SoldDishRow = { nama: string; qty: number; total: number };

type PaidSale = {
  salesNum: string;
  salesDate: string;
  grandTotal: number | null;
  voucherAmount: number | null;
} & Record<"paymentMethod" | "cashierName" | "userId" | "salesMode" | "voucherCode", string | null>;

/** Returns null if the period has no paid sale. Rejects if the database fails. */
export async function loadRecap(range: RecapRange): Promise<RecapData | null> {
  await initDb();
  const period = rangeBounds(range);
  const sales = await loadPaidSales(period);
  if (sales.length === 0) return null;
  // Passed as one text, because a statement takes a limited number of values.
  const salesNumbersJson = JSON.stringify(sales.map(({ salesNum }) => salesNum));
  const gross = readWhole(sales.reduce((sum, { grandTotal }) => sum + (grandTotal ?? 0), 0));
  const sold = await loadSoldDishes(salesNumbersJson);
  const byCat = sumDishesBy(sold, ({ category }) => category);
  return {
    gross,
    trx: sales.length,
    ...(await loadExpenses(period)),
    byMethod: await loadSalesByMethod(sales),
    byMenu: sumDishesBy(sold, ({ dish }) => dish),
    customMenu: sumDishesBy(
      sold.filter(({ isCustom }) => isCustom),
      ({ dish }) => dish,
    ),
    byCat,
    charges: await loadCharges(salesNumbersJson, gross, byCat),
    byMode: sumSalesBy(sales, ({ salesMode }) => formatMode(salesMode)),
    byUser: await sumSalesByCashier(sales),
    promo: await loadVoucherDiscounts(sales, salesNumbersJson),
    cancelled: await loadCancelled(period),
    ...(await loadShiftHeading()),
  };
}

/**
 * Loads the period's paid sales. Pulled sales have times in another format, which sort differently
 * as texts. So the query reads a day more on both sides.
 */
async function loadPaidSales({ since, until }: Period): Promise<PaidSale[]> {
  const from = Date.parse(since);
  const to = Date.parse(until);
  const sales = await query<PaidSale>(
    `SELECT salesNum, salesDate, grandTotal, paymentMethod, cashierName, userId, salesMode,
       voucherCode, voucherAmount
     FROM tr_saleshead
     WHERE salesDate >= ? AND salesDate < ? AND status = 'paid' AND ${BRANCH_CONDITION}
     ORDER BY salesDate`,
    [new Date(from - DAY_MS).toISOString(), new Date(to + DAY_MS).toISOString(), getBranchId()],
  );
  return sales.filter(({ salesDate }) => {
    const at = new Date(salesDate).getTime();
    return at >= from && at < to;
  });
}

function sumSalesBy(sales: readonly PaidSale[], nameOf: (sale: PaidSale) => string): RecapRow[] {
  const groups = new Map<string, RecapRow>();
  for (const sale of sales) addToRow(groups, nameOf(sale), 1, sale.grandTotal ?? 0);
  return sortRows(groups);
}

type SoldDish = Record<"dish" | "category", string | null> &
  Record<"isCustom" | "qty" | "total", number>;

/**
 * Loads all sold dishes with one query, because a week has thousands of lines. All lists of sold
 * dishes are made from them.
 */
function loadSoldDishes(salesNumbersJson: string): Promise<SoldDish[]> {
  return query<SoldDish>(
    `SELECT line.menuName AS dish, category.categoryName AS category,
       COALESCE(lower(line.menuId) LIKE 'custom-%', 0) AS isCustom,
       SUM(line.qty) AS qty, SUM(line.subtotal) AS total
     FROM tr_salesmenu AS line
     LEFT JOIN ms_menu AS menu ON menu.id = line.menuId
     LEFT JOIN ms_category AS category ON category.id = menu.categoryId
     WHERE line.salesNum IN (SELECT value FROM json_each(?))
     GROUP BY dish, category, isCustom`,
    [salesNumbersJson],
  );
}

/** Adds up the dishes by the names that `nameOf` returns. The highest total comes first. */
function sumDishesBy(
  dishes: readonly SoldDish[],
  nameOf: (dish: SoldDish) => string | null,
): SoldDishRow[] {
  const groups = new Map<string, SoldDishRow>();
  for (const dish of dishes) {
    const name = nameOf(dish);
    const nama = name && name !== "Lainnya" ? name : tr("sync_kind_other");
    const { qty, total } = groups.get(nama) ?? { qty: 0, total: 0 };
    groups.set(nama, { nama, qty: qty + dish.qty, total: total + dish.total });
  }
  return [...groups.values()]
    .map(({ nama, qty, total }) => ({
      nama,
      qty: readWhole(qty),
      total: readWhole(total),
    }))
    .sort((a, b) => b.total - a.total);
}

type SaleHead = Record<string, SqlValue>;

const SUMMED_COLUMNS = [...Object.values(CHARGE_COLUMNS), "tip", "ongkir"];

async function loadCharges(
  salesNumbersJson: string,
  gross: number,
  dishes: readonly SoldDishRow[],
): Promise<ReceiptCharges> {
  const heads = await query<SaleHead>(
    `SELECT ${SUMMED_COLUMNS}, grandTotal, head.discount, voucherAmount, createdAt, updatedAt,
       dishes, ownDiscounts, (SELECT SUM(infoValue) FROM tr_salesinfo AS info
         WHERE info.salesNum = head.salesNum AND infoKey = 'ongkirCut') AS ongkirCut
     FROM tr_saleshead AS head LEFT JOIN (
       SELECT salesNum, SUM(subtotal) AS dishes, SUM(discount) AS ownDiscounts FROM tr_salesmenu
       WHERE salesNum IN (SELECT value FROM json_each(?1)) GROUP BY salesNum) USING (salesNum)
     WHERE salesNum IN (SELECT value FROM json_each(?1))`,
    [salesNumbersJson],
  );
  const sums = [...SUMMED_COLUMNS, "ongkirCut"].map((column) => [
    column,
    heads.reduce((sum, head) => sum + Number(head[column] ?? 0), 0),
  ]);
  const charges = readChargesOfHead(Object.fromEntries(sums));
  const sold = dishes.reduce((sum, { total }) => sum + total, 0);
  const discounts = heads.reduce((sum, head) => sum + discountOf(head), 0);
  return withoutEmptyFields({
    ...charges,
    ...findDiscountAndOther(gross, sold + sumOfReceiptCharges(charges) - discounts, discounts),
  });
}

/** The discount on a whole sale, without those on single dishes. */
function discountOf(head: SaleHead): number {
  const price = readWhole(head.dishes);
  const charges = readChargesOfHead(head, { price, ownDiscounts: readCount(head.ownDiscounts) });
  const known = price + sumOfReceiptCharges(charges);
  return findDiscountAndOther(readWhole(head.grandTotal), known, charges.discount).discount;
}

/** Turns "DINE_IN" into "Dine In". */
function formatMode(mode: string | null): string {
  return (mode || "DINE_IN")
    .split("_")
    .map((part) => part.charAt(0) + part.slice(1).toLowerCase())
    .join(" ");
}

/**
 * Adds up the sales by cashier. Sales may have different names for one user: the one in the
 * merchant's staff list, or the one that was typed at the sign-in.
 */
async function sumSalesByCashier(sales: readonly PaidSale[]): Promise<RecapRow[]> {
  const namesInSales = new Map(
    sales
      .filter(({ cashierName }) => cashierName?.trim())
      .map((sale) => [userIdOf(sale), sale.cashierName]),
  );
  const names = new Map<string, string>();
  for (const id of new Set(sales.map(userIdOf))) {
    if (id)
      names.set(
        id,
        (await loadKnownName(id)) || namesInSales.get(id)?.trim() || (await holderName(id)),
      );
  }
  const nameOf = (sale: PaidSale) =>
    names.get(userIdOf(sale)) || sale.cashierName?.trim() || tr("c_cashier");
  return sumSalesBy(sales, nameOf);
}

const userIdOf = ({ userId }: PaidSale) => userId?.trim() ?? "";

/**
 * Adds up the discounts by voucher. A discount is stored with the sale, with the voucher's use, or
 * with both. Sales of other tills have no stored use. A voucher with which guests have paid isn't a
 * discount.
 */
async function loadVoucherDiscounts(
  sales: readonly PaidSale[],
  salesNumbersJson: string,
): Promise<RecapRow[]> {
  const keyOf = (salesNum: string, code: string) => `${salesNum} ${code}`;
  const discounts = new Map<string, RecapRow>();
  for (const { salesNum, voucherCode, voucherAmount } of sales) {
    const nama = voucherCode?.trim();
    if (nama) discounts.set(keyOf(salesNum, nama), { nama, trx: 1, total: voucherAmount ?? 0 });
  }
  const uses = await query<RecapRow & { salesNum: string }>(
    `SELECT salesNum, trim(voucherCode) AS nama, COUNT(*) AS trx, SUM(voucherAmount) AS total
     FROM tr_salesvoucherusage AS used
     WHERE salesNum IN (SELECT value FROM json_each(?)) AND trim(voucherCode) <> ''
       AND NOT EXISTS (SELECT 1 FROM tr_salespayment AS payment
         WHERE payment.salesNum = used.salesNum AND refNo = trim(voucherCode) COLLATE NOCASE)
     GROUP BY salesNum, trim(voucherCode)`,
    [salesNumbersJson],
  );
  for (const { salesNum, nama, trx, total } of uses) {
    const key = keyOf(salesNum, nama);
    const amount = readWhole(total) > 0 ? total : (discounts.get(key)?.total ?? 0);
    discounts.set(key, { nama, trx, total: amount });
  }
  const promos = new Map<string, RecapRow>();
  for (const { nama, trx, total } of discounts.values()) addToRow(promos, nama, trx, total);
  return sortRows(promos).map((promo) => ({ ...promo, total: 0 - Math.abs(promo.total) }));
}

async function loadExpenses({
  since,
  until,
}: Period): Promise<Pick<RecapData, "expense" | "pettyCash">> {
  const row = await queryFirst<Record<"expense" | "pettyCash", SqlValue>>(
    `SELECT -SUM(amount) AS expense, -SUM(iif(id LIKE 'PC-%', amount, 0)) AS pettyCash
     FROM tr_branchexpense
     WHERE amount < 0 AND expenseDate >= ? AND expenseDate < ? AND ${BRANCH_CONDITION}`,
    [since, until, getBranchId()],
  );
  return { expense: readWhole(row?.expense), pettyCash: readWhole(row?.pettyCash) };
}

async function loadCancelled({ since, until }: Period): Promise<RecapData["cancelled"]> {
  const rows = await query<{ nama: string | null; qty: number; alasan: string | null }>(
    `SELECT line.menuName AS nama, SUM(line.qty) AS qty,
       COALESCE(NULLIF(line.reasonNote, ''), NULLIF(line.reasonId, 'VOID')) AS alasan
     FROM tr_cancelmenu AS line JOIN tr_saleshead AS sale ON sale.salesNum = line.salesNum
     WHERE line.qty > 0 AND line.cancelDate >= ? AND line.cancelDate < ? AND ${BRANCH_CONDITION}
     GROUP BY nama, alasan`,
    [since, until, getBranchId()],
  );
  return rows.map(({ nama, qty, alasan }) => ({
    nama: nama ?? "",
    qty: readWhole(qty),
    alasan: alasan || "-",
  }));
}

async function loadShiftHeading(): Promise<Pick<RecapData, "hours" | "shiftLabel">> {
  const shift = await queryFirst<
    Record<"shiftName" | "clockIn" | "clockOut" | "cashierName" | "userId", string | null>
  >(
    `SELECT shiftName, clockIn, clockOut, cashierName, userId FROM tr_shiftlog
     WHERE (shiftName IS NULL OR shiftName <> 'Absensi') AND ${BRANCH_CONDITION}
     ORDER BY clockIn DESC LIMIT 1`,
    [getBranchId()],
  );
  const session = getSession();
  const sessionName = session?.name || session?.username || "";
  const cashier =
    shift?.cashierName || (shift?.userId ? await holderName(shift.userId) : sessionName);
  const end = shift?.clockOut ? fmtStoredTimeInTz(shift.clockOut) : "...";
  return {
    hours: shift?.clockIn ? `${fmtStoredTimeInTz(shift.clockIn)} - ${end}` : "",
    shiftLabel: `${shift?.shiftName || tr("title_shift")} · ${tr("c_cashier")} ${cashier}`,
  };
}
