/**
 * Simulates a day in a busy shop, with many events at the same time. The events are the same in
 * every run.
 */

import { openShop } from "../../../tests/unit/shop";
import { watchStatements } from "../../../tests/unit/statements";
import { keepOnlyItems, listOutbox } from "../../backend/outbox/outbox";
import { listStoredEntries } from "../../backend/outbox/storedEntries";
import { exec, query } from "../../base/db/database";
import { moveSaleItems } from "../moves/moveSaleItems";
import { type CartLine, lineSubtotal } from "./cartLine";
import { isDeposit } from "./deposits";
import { getGroupPaid } from "./groupPaid";
import { appendGroupPayment } from "./groupPayment";
import { nextSalesNum } from "./numbering";
import type { SaleInput, SalePaymentEntry } from "./saleInput";
import { saveAndQueueSale } from "./saleWriter";
import { totals } from "./totals";

const SEED = 20261222;
const MOMENTS = 600;
const STOCK = 900;
const BALANCE = 2_000_000;
const VOUCHER = 5000;
const QUOTA = 40;

let randomState = SEED;
function random(): number {
  randomState = (randomState + 0x6d2b79f5) | 0;
  let mixed = Math.imul(randomState ^ (randomState >>> 15), 1 | randomState);
  mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
  return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
}
const upTo = (most: number) => 1 + Math.floor(random() * most);
const chance = (share: number) => random() < share;
const oneOf = <T>(things: readonly T[]) => things[Math.floor(random() * things.length)] as T;

const MENUS = Array.from({ length: 12 }, (_, n) => ({ id: `dish-${n}`, price: 7500 + 3500 * n }));
const MEMBERS = ["MC1", "MC2", "MC3", "M444444"];
const VOUCHERS = ["HEMAT", "PAGI", "SORE"];

/** How often each dish was sold. In the end, this is compared with the database. */
const sold = new Map<string, number>();
const openBills: string[] = [];
const queued = new Set<string>();
const numbers: string[] = [];
const counts = { sales: 0, shares: 0, moves: 0, refusals: 0 };
let billed = 0;

function createLines(): CartLine[] {
  return Array.from({ length: upTo(4) }, () => {
    const { id, price } = oneOf(MENUS);
    return {
      id,
      name: id,
      basePrice: price,
      qty: upTo(3),
      ...(chance(0.3) && { modifiers: [{ name: "Telur", price: 3000 }] }),
      ...(chance(0.1) && { discount: 1000 }),
    };
  });
}

function createBill(items: CartLine[], voucherCode?: string) {
  const discount = items.reduce((sum, line) => sum + (line.discount ?? 0), 0);
  const gross = items.reduce((sum, line) => sum + lineSubtotal(line), discount);
  const bill = totals({ gross, discount, ...(voucherCode && { voucher: { amount: VOUCHER } }) });
  return {
    items,
    grandTotal: bill.total,
    subtotal: bill.subtotal,
    discountTotal: bill.discountTotal + bill.voucherAmt,
    vatTotal: bill.taxIncl,
    serviceTotal: bill.service,
    rounding: bill.rounding,
    ...(voucherCode && { voucherCode, voucherAmount: bill.voucherAmt }),
  };
}

function createPayments(amount: number): SalePaymentEntry[] {
  const first = Math.floor(amount * random());
  return chance(0.7)
    ? [createPayment(amount)]
    : [createPayment(first), createPayment(amount - first)];
}

function createPayment(amount: number): SalePaymentEntry {
  const method = oneOf(["cash", "qris", "EDC BCA", "Deposit Member"]);
  return { method, amount, ...(isDeposit({ method }) && { memberId: oneOf(MEMBERS) }) };
}

async function save(sale: SaleInput): Promise<void> {
  await saveAndQueueSale(sale);
  counts.sales += 1;
  billed += sale.grandTotal;
  for (const { id, qty } of sale.items ?? []) sold.set(id, (sold.get(id) ?? 0) + qty);
}

const newSale = async () => {
  const salesNum = await nextSalesNum();
  numbers.push(salesNum);
  return { salesNum, clientId: `client-${salesNum}`, method: "cash" };
};

const EVENTS = {
  async sell() {
    const bill = createBill(createLines(), chance(0.1) ? oneOf(VOUCHERS) : undefined);
    const memberId = chance(0.3) ? oneOf(MEMBERS) : undefined;
    await save({
      ...(await newSale()),
      ...bill,
      memberId,
      payments: createPayments(bill.grandTotal),
    });
  },
  async openTable() {
    const bill = createBill(createLines(), chance(0.2) ? oneOf(VOUCHERS) : undefined);
    const sale = {
      ...(await newSale()),
      ...bill,
      payments: createPayments(Math.floor(bill.grandTotal / 3)),
    };
    await save(sale);
    openBills.push(sale.salesNum);
  },
  async payShare() {
    const salesNum = oneOf(openBills);
    const { grandTotal, paidTotal } = await getGroupPaid(salesNum);
    const rest = Math.max(1000, grandTotal - paidTotal);
    const payments = createPayments(chance(0.5) ? rest : Math.ceil(rest / 2));
    await appendGroupPayment(salesNum, { method: "cash", payments });
    counts.shares += 1;
  },
  async changeTable() {
    const fromSalesNum = oneOf(openBills);
    const lines = await query<{ id: string; qty: number }>(
      "SELECT id, qty FROM tr_salesmenu WHERE salesNum = ?",
      [fromSalesNum],
    );
    const moves = lines.filter(() => chance(0.6)).map(({ id, qty }) => ({ id, qty: upTo(qty) }));
    const toSalesNum = chance(0.4) ? oneOf(openBills) : undefined;
    const moved = await moveSaleItems({ fromSalesNum, toSalesNum, toTableNo: "A1", moves });
    if (!toSalesNum) {
      numbers.push(moved.toSalesNum);
      openBills.push(moved.toSalesNum);
    }
    counts.moves += 1;
  },
  /** Tries to save a sale a second time, as after a double tap. */
  async repeat() {
    const salesNum = oneOf(openBills);
    await save({ salesNum, method: "cash", ...createBill(createLines()) });
  },
  async payFromNobodysDeposit() {
    await save({ ...(await newSale()), ...createBill(createLines()), method: "deposit" });
  },
};

const DAY: (keyof typeof EVENTS)[] = [
  ...Array(10).fill("sell"),
  ...Array(3).fill("openTable"),
  ...Array(3).fill("payShare"),
  "changeTable",
  "repeat",
  "payFromNobodysDeposit",
];

test("after a busy day, the stock, sales, payments, deposits and vouchers add up", async () => {
  await openShop();
  const values = (rows: unknown[][]) => rows.map((row) => `('${row.join("', '")}')`).join(", ");
  await exec(`
    DELETE FROM ms_member;
    DELETE FROM ms_voucher;
    INSERT INTO ms_branchmenu (branchId, menuId, qty)
      VALUES ${values(MENUS.map(({ id }) => ["B001", id, STOCK]))};
    INSERT INTO ms_member (id, depositBalance)
      VALUES ${values(MEMBERS.map((id) => [id, BALANCE]))};
    INSERT INTO ms_voucher (id, voucherCode, amount, quota, status)
      VALUES ${values(VOUCHERS.map((code) => [code, code, VOUCHER, QUOTA, "available"]))}`);
  watchStatements((sql) => {
    // Sometimes a statement that a sale needs fails.
    if (/^(INSERT INTO tr_sales|COMMIT)/.test(sql) && chance(0.002)) throw new Error("I/O");
  });

  await EVENTS.openTable();
  for (let moment = 0; moment < MOMENTS; moment += 1) {
    const events = Array.from({ length: upTo(8) }, () => EVENTS[oneOf(DAY)]());
    const results = await Promise.allSettled(events);
    if (moment % 20 === 0) takeOutbox();
    counts.refusals += results.filter(({ status }) => status === "rejected").length;
  }
  watchStatements();
  takeOutbox();
  expect(counts.sales).toBeGreaterThan(1000);
  expect(Math.min(counts.shares, counts.moves, counts.refusals)).toBeGreaterThan(30);

  await expectNone(
    "a dish whose stock or sold lines differ from what guests were served",
    `WITH served(id, qty) AS (VALUES ${values([...sold])})
     SELECT served.id, served.qty, ms_branchmenu.qty AS stock,
       (SELECT SUM(qty) FROM tr_salesmenu WHERE menuId = served.id) AS onBills
     FROM served JOIN ms_branchmenu ON menuId = served.id
     WHERE stock <> ${STOCK} - served.qty OR stock + onBills <> ${STOCK}`,
  );
  await expectNone(
    "a sale that differs from its lines or payments",
    `SELECT salesNum, status, grandTotal, paidAmount,
       (SELECT SUM(subtotal) FROM tr_salesmenu WHERE salesNum = head.salesNum) AS lines,
       (SELECT SUM(amount) FROM tr_salespayment WHERE salesNum = head.salesNum) AS paid
     FROM tr_saleshead AS head
     WHERE subtotal NOT IN (COALESCE(lines, 0), IIF(voucherCode IS NULL, 0, lines - ${VOUCHER}))
       OR paidAmount <> COALESCE(paid, 0) OR (status = 'paid' AND paidAmount < grandTotal)
       OR (status = 'open' AND paidAmount >= grandTotal AND grandTotal > 0)`,
  );
  await expectNone(
    "a row of a sale that was refused",
    `SELECT salesNum FROM tr_salesmenu UNION SELECT salesNum FROM tr_salespayment
     UNION SELECT salesNum FROM tr_salesvoucherusage UNION SELECT salesNum FROM tr_salesinfo
     UNION SELECT salesNum FROM tr_kitchenticket EXCEPT SELECT salesNum FROM tr_saleshead`,
  );
  await expectNone(
    "a member whose deposit differs from what sales would give back",
    `WITH paid AS (
       SELECT salesNum, SUM(amount) AS amount FROM tr_salespayment
       WHERE paymentMethod LIKE '%deposit%' GROUP BY salesNum
     ), others AS (
       SELECT salesNum, SUBSTR(infoKey, 9) AS memberId, CAST(infoValue AS REAL) AS amount
       FROM tr_salesinfo WHERE infoKey LIKE 'deposit:%'
     ), refunds AS (
       SELECT memberId, amount FROM others
       UNION ALL
       SELECT memberId, amount - COALESCE(
         (SELECT SUM(amount) FROM others WHERE others.salesNum = paid.salesNum), 0)
       FROM paid JOIN tr_saleshead USING (salesNum)
     )
     SELECT id, depositBalance, (SELECT SUM(amount) FROM refunds WHERE memberId = id) AS refund,
       (SELECT SUM(amount) FROM tr_memberdeposit WHERE memberId = ms_member.id) AS withdrawn
     FROM ms_member
     WHERE depositBalance < 0 OR depositBalance + refund <> ${BALANCE} OR refund <> withdrawn`,
  );
  await expectNone(
    "a voucher used more or less often than it was counted",
    `SELECT voucherCode, quota, (SELECT COUNT(*) FROM tr_salesvoucherusage AS used
       WHERE used.voucherCode = ms_voucher.voucherCode AND status = 'burn') AS uses
     FROM ms_voucher WHERE quota < 0 OR quota + uses <> ${QUOTA}`,
  );
  expect(await query("SELECT SUM(grandTotal) AS billed FROM tr_saleshead")).toEqual([{ billed }]);
  expect(new Set(numbers).size).toBe(numbers.length);
  const storedIds = (await listStoredEntries()).map(({ id }) => id);
  expect(storedIds.filter((id) => id.startsWith("order-")).sort()).toEqual([...queued].sort());
}, 60_000);

async function expectNone(what: string, sql: string): Promise<void> {
  expect({ [what]: await query(sql) }).toEqual({ [what]: [] });
}

/** Takes the queued sales out of the outbox, as a push does from time to time. */
function takeOutbox(): void {
  for (const { id } of listOutbox()) if (id.startsWith("order-")) queued.add(id);
  keepOnlyItems([]);
}
