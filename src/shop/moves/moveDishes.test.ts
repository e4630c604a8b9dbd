import { openShop } from "../../../tests/unit/shop";
import { watchStatements } from "../../../tests/unit/statements";
import { listOutbox } from "../../backend/outbox/outbox";
import { exec, getDb, query, run } from "../../base/db/database";
import {
  type Bill,
  changeTable,
  createEmptyBill,
  createLoadedBill,
  withLines,
} from "../orders/bill";
import { toBillParams } from "../orders/billParams";
import { billTotals } from "../orders/billTotals";
import { createOpenBillStore } from "../orders/createOpenBillStore";
import { activeLines } from "../orders/lines";
import { changeOpenBill, getOpenBill, setOpenBill } from "../orders/openBill";
import { findTableByNumber, loadTablesForMoves } from "../orders/openTables";
import { deleteSavedBillsWithNumber, listSavedBills } from "../orders/savedBills";
import { storeBill } from "../orders/storeBill";
import { listTableOrders } from "../orders/tableOrders";
import { getTillSettings } from "../orders/tillSettings";
import { buildFinalPayment } from "../payment/buildFinalPayment";
import { calculatePayAmounts } from "../payment/calculatePayAmounts";
import { commitPayment } from "../payment/commitPayment";
import { canCloseWithoutPayment, readPayBill } from "../payment/payBill";
import { prepareSaleOfBill, voidDishesOfSavedOrder, withUnpaidRest } from "../payment/saleOfBill";
import { type CartLine, lineSubtotal } from "../sales/cartLine";
import { appendGroupPayment } from "../sales/groupPayment";
import { saveSale } from "../sales/saleWriter";
import { loadDishRows, priceOfPieces, takePiecesOfRow } from "./dishRows";
import { moveDishes } from "./moveDishes";

beforeEach(async () => {
  await openShop();
  await exec(`INSERT INTO ms_table (id, tableNo, status) VALUES
    ('3', 'A3', 'kosong'), ('5', 'B2', 'kosong')`);
});
afterEach(() => watchStatements());

const coffee: CartLine = { id: "m1", name: "Kopi", basePrice: 24_000, qty: 3, discount: 3_000 };
const rice: CartLine = { id: "m2", name: "Nasi", basePrice: 28_000, qty: 1 };
const save = (salesNum: string, table: string, items: CartLine[]) =>
  storeBill({ title: table, mode: "DINE IN", items, salesNum, table });

/** Replaces the dishes on the order's saved bill, as if dishes of another order had joined it. */
async function replaceDishes(salesNum: string, items: CartLine[]): Promise<void> {
  await save("", "A3", items);
  await exec("DELETE FROM tr_draftorder WHERE payload LIKE '%\"P1\"%'");
  await run("UPDATE tr_draftorder SET payload = json_set(payload, '$.salesNum', ?)", [salesNum]);
}

/** Chooses this many pieces of each row of table A3, from the first row on. */
const pick = (...counts: number[]) => pickAtTable("a-03", ...counts);

async function pickAtTable(table: string, ...counts: number[]) {
  const { open } = await loadTablesForMoves();
  const rows = await loadDishRows(findTableByNumber(open, table) ?? { orders: [] });
  return rows.flatMap((row, index) => takePiecesOfRow(row, counts[index] ?? 0));
}

const listBills = async () =>
  (await listSavedBills()).map(({ salesNum, table, total, items }) => ({
    salesNum,
    table,
    total,
    lines: items.map(({ qty, discount }) => [qty, discount]),
  }));

test("dishes can be moved away from a table that is called VIP (4 kursi)", async () => {
  await exec("INSERT INTO ms_table (id, tableNo, status) VALUES ('7', 'VIP (4 kursi)', 'kosong')");
  await save("N1", "VIP (4 kursi)", [coffee]);
  await moveDishes(await pickAtTable("VIP (4 kursi)", 3), "B2");
  expect(await listBills()).toMatchObject([{ salesNum: "N1", table: "B2" }]);
});

test("guests keep their own dishes if their table VIP (AC) is renamed", async () => {
  await exec("INSERT INTO ms_table (id, tableNo) VALUES ('7', 'Ruang 1'), ('8', 'VIP (Smoking)')");
  await save("N1", "VIP (AC)", [coffee]);
  await save("N2", "VIP (Smoking)", [rice]);
  const { open } = await loadTablesForMoves();
  expect(open.map(({ number, orders }) => [number, orders[0]?.salesNum])).toEqual([
    ["VIP (AC)", "N1"],
    ["VIP (Smoking)", "N2"],
  ]);
});

test("moved coffees join the coffees at the other table, and the guests pay as much as before", async () => {
  await save("N1", "A3", [coffee, rice]);
  await save("N2", "B2", [{ ...coffee, qty: 1, discount: 0 }]);
  const picked = await pick(2);
  expect(priceOfPieces(picked)).toBe(46_000);
  await moveDishes(picked, "B2");
  expect(await listBills()).toEqual([
    { salesNum: "N2", table: "B2", total: 73_500, lines: [[3, 2_000]] },
    {
      salesNum: "N1",
      table: "A3",
      total: 53_600,
      lines: [
        [1, 1_000],
        [1, undefined],
      ],
    },
  ]);
  expect(await query("SELECT status FROM ms_table")).toEqual([
    { status: "terisi" },
    { status: "terisi" },
  ]);
});

test.each(["N1", "N2"])(
  "the cashier screen shows the move if it has order %s open",
  async (salesNum) => {
    await save("N1", "A3", [coffee, rice]);
    await save("N2", "B2", [rice]);
    const tea = { id: "m3", name: "Teh", basePrice: 12_000, qty: 1 };
    const lines = salesNum === "N1" ? [coffee, rice, tea] : [rice, tea];
    const bill: Bill = { ...createEmptyBill({ modes: ["DINE IN"] }), lines, salesNum, table: "A3" };
    const open = createOpenBillStore(bill);
    const close = setOpenBill(open);
    await moveDishes(await pick(2), "B2");
    const left = getOpenBill()?.lines.map(({ name, qty }) => `${qty} ${name}`);
    expect(left).toEqual(
      salesNum === "N1" ? ["1 Kopi", "1 Nasi", "1 Teh"] : ["1 Nasi", "1 Teh", "2 Kopi"],
    );
    close();
    await jest.advanceTimersByTimeAsync(10);
    const pieces = (await listSavedBills()).flatMap(({ items }) => items.map(({ qty }) => qty));
    expect(pieces.reduce((sum, qty) => sum + qty, 0)).toBe(6);
    expect(await listSavedBills()).toHaveLength(2);
  },
);

test("if saved orders can't be changed, the cashier can add dishes again once all have moved", async () => {
  await save("N1", "A3", [rice]);
  await save("N2", "B2", [rice]);
  const options = { modes: ["DINE IN"], editOrder: false, customItems: true };
  const bill = createLoadedBill({ loadItems: [rice], salesNum: "N1", table: "A3" }, options);
  const close = setOpenBill(createOpenBillStore(bill ?? createEmptyBill(options)));
  await moveDishes(await pick(1), "B2");
  changeOpenBill((open) => withLines(open, [coffee]));
  expect(getOpenBill()).toMatchObject({ lines: [coffee], salesNum: "" });
  close();
});

test("dishes that the cashier has removed from the open order don't move, whether it is saved or not", async () => {
  await save("N1", "A3", [coffee, rice]);
  const lines = [rice];
  const bill = { ...createEmptyBill({ modes: ["DINE IN"] }), lines, salesNum: "N1", table: "A3" };
  const close = setOpenBill(createOpenBillStore(bill));
  const all = await pick(9, 9);
  expect(all.map(({ line }) => line.name)).toEqual(["Nasi"]);
  await moveDishes(all, "B2");
  expect(await listBills()).toMatchObject([
    { salesNum: "N1", table: "B2", lines: [[1, undefined]] },
  ]);

  changeOpenBill((open) => withLines(open, []));
  expect(await pickAtTable("B2", 9)).toEqual([]);
  // With another table on the screen, the next guests may order there. So the saved order keeps its
  // dish.
  changeOpenBill((open) => changeTable(open, "A3"));
  expect(await pickAtTable("B2", 9)).toHaveLength(1);
  close();
});

test("another table on the open bill may be a mistake, and stays there when dishes move", async () => {
  await save("N1", "A3", [coffee, rice]);
  const lines = [{ ...rice, qty: 2 }];
  const bill = { ...createEmptyBill({ modes: [] }), lines, salesNum: "N1", table: "C1" };
  const close = setOpenBill(createOpenBillStore(bill));
  const picked = await pick(1, 1);
  expect(picked.map(({ line }) => line.name)).toEqual(["Nasi"]);
  await moveDishes(picked, "B2");
  expect(await listBills()).toMatchObject([
    { table: "B2", lines: [[1, 0]] },
    { table: "A3", lines: [[1, 0]] },
  ]);
  expect(getOpenBill()?.table).toBe("C1");
  close();
});

test("neither a look at the tables nor a move of other guests saves a dish that was added on the cashier screen", async () => {
  await save("N1", "A3", [rice]);
  await save("N2", "B2", [rice]);
  const lines = [rice, coffee];
  const bill = { ...createEmptyBill({ modes: [] }), lines, salesNum: "N1", table: "A3" };
  const close = setOpenBill(createOpenBillStore(bill));
  await moveDishes(await pickAtTable("B2", 1), "C1");
  expect(await listBills()).toMatchObject([
    { salesNum: "N2", table: "C1" },
    { salesNum: "N1", lines: [[1, undefined]] },
  ]);
  close();
});

test("rows with different discounts move their own lines, from any order of the table", async () => {
  await save("N1", "A3", [
    { ...coffee, qty: 2, discount: 0 },
    { ...coffee, qty: 1, discount: 1_000 },
  ]);
  await save("N2", "A3", [{ ...coffee, qty: 1, discount: 0 }, rice]);
  const picked = await pick(3, 1);
  expect(priceOfPieces(picked)).toBe(95_000);
  await moveDishes(picked, "B2");
  // All dishes of order N1 were moved, so it keeps its number.
  expect(await listBills()).toEqual([
    { salesNum: "N2", table: "A3", total: 29_400, lines: [[1, undefined]] },
    {
      salesNum: "N1",
      table: "B2",
      total: 99_800,
      lines: [
        [3, 0],
        [1, 1_000],
      ],
    },
  ]);
});

test("a new order gets a number of its own and the guests of the first order", async () => {
  const bill = {
    title: "",
    mode: "DINE IN",
    items: [coffee, { ...rice, voided: true }],
    table: "A3",
  };
  const voucher = { code: "TEN", amount: 5_000 };
  await storeBill({ ...bill, salesNum: "N1", customer: "Budi", voucher, total: 99 });
  await moveDishes(await pick(1), "B2");
  const [joined, left] = await listSavedBills();
  expect(joined).toMatchObject({ table: "B2", customer: "Budi", salesNum: /^TRX-.*-0001-/ });
  expect(joined).not.toHaveProperty("voucher");
  // With 5 % service, rounded to hundreds, as on the payment screen.
  expect(joined?.total).toBe(24_200);
  expect(left).toMatchObject({ voucher, total: 43_100, items: [{ qty: 2 }, { voided: true }] });
});

test("when guests join another order, the next guests don't get their voucher", async () => {
  await save("N2", "B2", [coffee]);
  const voucher = { code: "TEN", amount: 5_000 };
  // A voided line alone doesn't keep the order.
  const lines = [{ ...coffee, voided: true }, rice];
  const bill = { ...createEmptyBill({ modes: [] }), lines, table: "A3", salesNum: "N1", voucher };
  const open = createOpenBillStore(bill);
  const close = setOpenBill(open);
  await open.save();
  await moveDishes(await pick(1), "B2");
  expect(getOpenBill()?.voucher).toBeNull();
  expect(await listBills()).toMatchObject([{ salesNum: "N2" }]);
  close();
});

const order = { salesNum: "P1", clientId: "c1", tableId: "A3", method: "cash" };
const payPart = async (items: CartLine[], amount: number, mode = "DINE IN") => {
  const grandTotal = items.reduce((sum, line) => sum + lineSubtotal(line), 0);
  await storeBill({ title: "", mode, items, salesNum: "P1", table: "A3" });
  await saveSale({ ...order, mode, items, grandTotal, payments: [{ method: "cash", amount }] });
};
const listAmountsDue = async () => {
  const orders = await listTableOrders();
  return Promise.all(
    orders.map(async ({ table, bill }) => {
      const stored = await prepareSaleOfBill(readPayBill({ ...bill, total: 1 }));
      return [table, stored.state === "open" ? stored.total - stored.paid : stored.state];
    }),
  );
};

test("after dishes of a partly paid order have moved, both parts can be opened and paid", async () => {
  const dear = { ...coffee, basePrice: 80_000, qty: 1, discount: 0 };
  const egg = { name: "Telur", price: 2_000 };
  await payPart([dear, { ...rice, basePrice: 8_000, qty: 2, modifiers: [egg] }], 40_000);
  expect(await listAmountsDue()).toEqual([["A3", 60_000]]);
  await moveDishes(await pick(0, 2), "B2");
  expect(await listAmountsDue()).toEqual(
    expect.arrayContaining([
      ["A3", 40_000],
      ["B2", 20_000],
    ]),
  );
  await expect(moveDishes(await pick(1), "B2")).rejects.toThrow(/^Rp 40\.000 of this bill has/);
  expect(await listAmountsDue()).toHaveLength(2);
});

test("moved dishes without a payment can get new dishes, which can be removed again", async () => {
  const dear = { ...coffee, basePrice: 80_000, qty: 1, discount: 0 };
  await payPart([dear, rice], 40_000);
  await moveDishes(await pick(0, 1), "B2");
  const joined = (await listSavedBills()).find(({ table }) => table === "B2");
  const tea = { id: "m3", name: "Teh", basePrice: 12_000, qty: 1 };
  const salesNum = joined?.salesNum ?? "";
  const listLineIds = () =>
    query("SELECT id FROM tr_salesmenu WHERE salesNum = ? AND qty", [salesNum]);
  const idsBefore = await listLineIds();
  await save(salesNum, "B2", [...(joined?.items ?? []), tea]);
  // With 5 % service, as on the cashier screen.
  expect(await listAmountsDue()).toContainEqual(["B2", 42_000]);
  expect(await query("SELECT menuName FROM tr_salesmenu WHERE salesNum = ?", [salesNum])).toEqual([
    { menuName: "Nasi" },
    { menuName: "Teh" },
  ]);
  // When the tea is removed again, only the rice is due.
  await save(salesNum, "B2", [...(joined?.items ?? [])]);
  expect(await listAmountsDue()).toContainEqual(["B2", 29_400]);
  expect(await listLineIds()).toEqual(idsBefore);
});

test("moved dishes without a payment keep their sales mode when guests split the bill", async () => {
  await payPart([coffee, { ...rice, basePrice: 80_000 }], 40_000, "IN STORE ORDER");
  await moveDishes(await pick(3), "B2");
  const joined = (await listSavedBills()).find(({ table }) => table === "B2");
  const billToPay = readPayBill({ ...joined, splitGroup: true, orderTotal: 69_000, total: 30_000 });
  expect(await prepareSaleOfBill(billToPay)).toMatchObject({ state: "open" });
  expect(await query("SELECT salesMode FROM tr_saleshead")).toEqual([
    { salesMode: "IN_STORE_ORDER" },
    { salesMode: "IN_STORE_ORDER" },
  ]);
});

test("moved dishes without a payment are sold as the cashier screen shows them", async () => {
  const dear = { ...rice, basePrice: 80_000 };
  await payPart([coffee, dear], 40_000);
  await moveDishes(await pick(3), "B2");
  const joined = (await listSavedBills()).find(({ table }) => table === "B2");
  const salesNum = joined?.salesNum ?? "";
  const lines = [{ ...coffee, qty: 1, discount: 4_000 }];
  const close = setOpenBill(
    createOpenBillStore({
      ...createEmptyBill({ modes: ["DINE IN"] }),
      lines,
      salesNum,
      table: "B2",
    }),
  );
  // A request without dishes doesn't void the order.
  expect(await prepareSaleOfBill({ salesNum, items: [] })).toEqual({ state: "changed" });
  expect(await prepareSaleOfBill({ salesNum, items: lines })).toMatchObject({
    state: "open",
    total: 21_000,
  });
  expect(getOpenBill()?.lines).toEqual(lines);
  close();
});

test("moved dishes without a payment cost the same in cart and payment, and their voucher is used up when they are paid", async () => {
  await run(
    "INSERT INTO ms_voucher (id, voucherCode, amount, quota, status) VALUES ('v', 'HEMAT', 5000, 9, 'available')",
  );
  await payPart([{ ...rice, basePrice: 80_000 }, coffee], 40_000);
  await moveDishes(await pick(0, 1), "B2");
  const joined = (await listSavedBills()).find(({ table }) => table === "B2");
  const { salesNum = "", items = [] } = joined ?? {};
  const voucher = { code: "HEMAT", amount: 5_000 };
  const bill = {
    ...createEmptyBill({ modes: [] }),
    lines: [...items, rice],
    voucher,
    salesNum,
    ongkir: 0,
  };
  const totals = billTotals(bill, getTillSettings());
  const opened = readPayBill(toBillParams(bill, totals));
  const unpaid = withUnpaidRest(opened, await prepareSaleOfBill(opened));
  expect(unpaid).toMatchObject({ total: totals.total, voucher: { code: "HEMAT" } });
  const used = () => query("SELECT status FROM tr_salesvoucherusage WHERE voucherCode = 'HEMAT'");
  expect(await used()).toEqual([]);
  const paid = await commitPayment(buildFinalPayment(unpaid, [], "c9", { method: "cash" }));
  expect(paid).toMatchObject({ ok: true, isWhole: true });
  expect(await used()).toEqual([{ status: "burn" }]);
});

test("if a voucher covers the remaining dishes and nothing was paid, a move doesn't close their sale", async () => {
  await payPart([{ ...rice, basePrice: 80_000 }, coffee], 40_000);
  await moveDishes(await pick(0, 2), "B2");
  const { salesNum = "", items = [] } =
    (await listSavedBills()).find(({ table }) => table === "B2") ?? {};
  const orderVoucher = { code: "TEN", amount: 30_000 };
  expect(await prepareSaleOfBill({ salesNum, items, orderVoucher })).toMatchObject({ paid: 0 });
  await moveDishes(await pickAtTable("B2", 1), "A3");
  expect(await query("SELECT 1 FROM tr_saleshead WHERE status = 'paid'")).toEqual([]);
});

test("moved dishes without a payment that cost nothing any more can be closed, which frees their table", async () => {
  await payPart([{ ...rice, basePrice: 80_000 }, coffee], 40_000);
  await moveDishes(await pick(0, 3), "B2");
  const joined = (await listSavedBills()).find(({ table }) => table === "B2");
  const { salesNum = "", items = [] } = joined ?? {};
  const lines = items.map((line) => ({
    ...line,
    discount: lineSubtotal({ ...line, discount: 0 }),
  }));
  const bill = { ...createEmptyBill({ modes: ["DINE IN"] }), lines, salesNum, table: "B2" };
  const opened = readPayBill(toBillParams(bill, billTotals(bill, getTillSettings())));
  const stored = await prepareSaleOfBill(opened);
  expect(stored).toMatchObject({ state: "open", total: 0 });
  const unpaid = withUnpaidRest(opened, stored);
  expect(canCloseWithoutPayment(unpaid, null)).toBe(true);
  const free = { ...buildFinalPayment(unpaid, [], "c9", { method: "" }), payments: [] };
  for (const _tap of [1, 2]) expect(await commitPayment(free)).toMatchObject({ isWhole: true });
  expect((await listTableOrders()).map(({ table }) => table)).toEqual(["A3"]);
  expect(await query("SELECT status FROM ms_table ORDER BY id")).toEqual([
    { status: "terisi" },
    { status: "kosong" },
  ]);
});

test("moved dishes without a payment can be closed if their voucher covers them", async () => {
  await run(
    "INSERT INTO ms_voucher (id, voucherCode, amount, quota, status) VALUES ('v', 'HEMAT', 90000, 9, 'available')",
  );
  await payPart([{ ...rice, basePrice: 80_000 }, coffee], 40_000);
  await moveDishes(await pick(0, 3), "B2");
  const { salesNum = "", items: lines = [] } =
    (await listSavedBills()).find(({ table }) => table === "B2") ?? {};
  const voucher = { code: "HEMAT", amount: 90_000 };
  const bill = { ...createEmptyBill({ modes: [] }), lines, voucher, salesNum, ongkir: 0 };
  const opened = readPayBill(toBillParams(bill, billTotals(bill, getTillSettings())));
  const stored = await prepareSaleOfBill(opened);
  expect(stored).toMatchObject({ state: "open", total: 0 });
  const unpaid = withUnpaidRest(opened, stored);
  const state = { voucher: null, tipChoice: "none", tipText: "", tenders: [] } as const;
  expect(calculatePayAmounts(unpaid, state, false)).toMatchObject({ isCovered: true });
  const { guests, delivery } = unpaid;
  const payment = { bill: unpaid, payments: [], method: "voucher", grandTotal: 0, clientId: "c9" };
  const closed = await commitPayment({ ...payment, guests, delivery, discount: 69_000 });
  expect(closed).toMatchObject({ ok: true, isWhole: true });
  expect(await query("SELECT voucherCode, status FROM tr_salesvoucherusage")).toEqual([
    { voucherCode: "HEMAT", status: "burn" },
  ]);
  expect(await listTableOrders()).toMatchObject([{ table: "A3" }]);
});

test("moved dishes without a payment stay open if one is removed, even if they have a voucher", async () => {
  await payPart([{ ...rice, basePrice: 80_000 }, coffee], 40_000);
  await moveDishes(await pick(0, 3), "B2");
  const { salesNum = "", items = [] } =
    (await listSavedBills()).find(({ table }) => table === "B2") ?? {};
  const prepareSale = (lines: readonly CartLine[], amount: number) => {
    const voucher = { code: "HEMAT", amount };
    const bill = { ...createEmptyBill({ modes: [] }), lines, voucher, salesNum, ongkir: 0 };
    return prepareSaleOfBill(readPayBill(toBillParams(bill, billTotals(bill, getTillSettings()))));
  };
  await prepareSale(items, 50_000);
  expect(await prepareSale([{ ...coffee, qty: 1, discount: 0 }], 14_000)).toMatchObject({
    state: "open",
    total: 10_500,
  });
});

test("if all moved dishes are voided before a payment, their sale is void and their table free", async () => {
  await payPart([{ ...rice, basePrice: 80_000 }, coffee], 40_000);
  await moveDishes(await pick(0, 3), "B2");
  const joined = (await listSavedBills()).find(({ table }) => table === "B2");
  const { salesNum = "", items = [] } = joined ?? {};
  const lines = items.map((line) => ({ ...line, voided: true }));
  const bill = { ...createEmptyBill({ modes: ["DINE IN"] }), lines, salesNum, table: "B2" };
  const close = setOpenBill(createOpenBillStore(bill));
  await save(salesNum, "B2", lines);
  await voidDishesOfSavedOrder(bill);
  expect(await listAmountsDue()).toEqual([["A3", 40_000]]);
  expect(await listSavedBills()).toHaveLength(1);
  expect(await query("SELECT status FROM ms_table ORDER BY id")).toEqual([
    { status: "terisi" },
    { status: "kosong" },
  ]);
  expect(
    await query(
      `SELECT sale.status, ticket.status AS ticket FROM tr_saleshead AS sale
       JOIN tr_kitchenticket AS ticket USING (salesNum) WHERE salesNum = ?`,
      [salesNum],
    ),
  ).toEqual([{ status: "void", ticket: "Batal" }]);
  expect(getOpenBill()).toMatchObject({ lines: [], salesNum: "" });
  close();
});

test("dishes that were added to a partly paid order stay on it when sold ones move", async () => {
  await payPart([rice, coffee], 10_000);
  await replaceDishes("P1", [rice, coffee, { id: "m3", name: "Teh", basePrice: 12_000, qty: 1 }]);
  await moveDishes(await pick(0, 1), "B2");
  const left = (await listSavedBills()).find(({ table }) => table === "A3");
  expect(left?.items.map(({ name, qty }) => `${qty} ${name}`)).toEqual([
    "1 Nasi",
    "2 Kopi",
    "1 Teh",
  ]);
});

test.each([
  ["another dish", [1], ["2 Kopi"]],
  ["another piece of the same dish", [0, 1], ["1 Nasi", "1 Kopi"]],
])("a voided dish of a partly paid order doesn't come back when %s moves", async (...row) => {
  const [, counts, left] = row;
  await payPart([rice, { ...coffee, qty: 3, discount: 0 }], 10_000);
  const voidedPiece = { ...coffee, qty: 1, discount: 0, voided: true };
  await save("P1", "A3", [rice, { ...coffee, qty: 2, discount: 0 }, voidedPiece]);
  const all = await pick(9, 9);
  expect(all.map(({ line }) => line.qty)).toEqual([1, 2]);
  await moveDishes(await pick(...counts), "B2");
  const remainingBill = (await listSavedBills()).find(({ salesNum }) => salesNum === "P1");
  const charged = activeLines(remainingBill?.items ?? []);
  expect(charged.map(({ name, qty }) => `${qty} ${name}`)).toEqual(left);
});

test("dishes that were added to a partly paid order move before the sold ones", async () => {
  const tea = { id: "m3", name: "Teh", basePrice: 10_000, qty: 1 };
  await payPart([rice, tea], 28_000);
  await replaceDishes("P1", [rice, { ...tea, qty: 3 }]);
  expect(await listAmountsDue()).toEqual([["A3", "changed"]]);

  await moveDishes(await pick(0, 2), "B2");
  const sold = () => query("SELECT menuName, qty FROM tr_salesmenu WHERE salesNum = 'P1'");
  expect(await sold()).toEqual([
    { menuName: "Nasi", qty: 1 },
    { menuName: "Teh", qty: 1 },
  ]);
  expect(await listAmountsDue()).toEqual([
    ["B2", "new"],
    ["A3", 10_000],
  ]);
  const totals = (await listTableOrders()).map(({ table, total }) => [table, total]);
  expect(totals).toEqual([
    ["B2", 21_000],
    ["A3", 10_000],
  ]);
});

test("if more pieces move than were added, the rest comes from the sale, or nothing moves", async () => {
  const tea = { id: "m3", name: "Teh", basePrice: 10_000, qty: 2 };
  await payPart([rice, tea], 38_000);
  await replaceDishes("P1", [rice, { ...tea, qty: 3 }]);
  const before = await listBills();
  await expect(moveDishes(await pick(0, 3), "B2")).rejects.toThrow(/^Rp 38\.000 of this bill has/);
  expect(await listBills()).toEqual(before);

  // The remaining dishes are paid. The moved ones are one order, with 5 % service.
  await moveDishes(await pick(0, 2), "B2");
  expect(await listAmountsDue()).toEqual([["B2", 21_000]]);
});

test("sold and new dishes that move together become one order, also when they move again", async () => {
  const tea = { id: "m3", name: "Teh", basePrice: 10_000, qty: 3 };
  await payPart([{ ...rice, qty: 3 }], 10_000);
  await replaceDishes("P1", [{ ...rice, qty: 3 }, tea]);
  const unpaid = async () => (await listTableOrders()).map(({ table, total }) => [table, total]);
  const before = await unpaid();
  const tables = async () => (await listTableOrders()).map(({ table }) => table);
  for (const _ of ["a free table", "the same again"]) {
    await moveDishes(await pick(1, 1), "B2");
    expect(await tables()).toEqual(["B2", "A3"]);
  }
  await moveDishes(await pickAtTable("B2", 9, 9), "A3");
  expect(await unpaid()).toEqual(before);
});

test("if a move fails half-way, both parts can be paid", async () => {
  const tea = { id: "m3", name: "Teh", basePrice: 10_000, qty: 1 };
  await payPart([rice, { ...coffee, discount: 0 }], 10_000);
  await replaceDishes("P1", [rice, { ...coffee, discount: 0 }, tea]);
  const picked = await pick(1, 0, 1);
  watchStatements((sql) => {
    if (sql.includes("INTO tr_saleshead")) throw new Error("disk I/O error");
  });
  await expect(moveDishes(picked, "B2")).rejects.toThrow();
  watchStatements();
  expect(await listAmountsDue()).toEqual([
    ["B2", "new"],
    ["A3", 90_000],
  ]);
});

test("added dishes stay and can be paid when all sold ones move", async () => {
  await payPart([rice], 10_000);
  await replaceDishes("P1", [rice, { ...coffee, qty: 1, discount: 0 }]);
  await moveDishes(await pick(1), "B2");
  expect(await listAmountsDue()).toEqual([
    ["B2", 18_000],
    ["A3", "new"],
  ]);
});

test("sold dishes can still be paid when all added ones move", async () => {
  await payPart([rice], 10_000);
  await replaceDishes("P1", [{ ...coffee, qty: 1, discount: 0 }]);
  await moveDishes(await pick(0, 1), "B2");
  expect(await listAmountsDue()).toEqual([
    ["B2", "new"],
    ["A3", 18_000],
  ]);
});

test.each([
  ["a sale", () => payPart([rice, coffee], 1), /^Bill P1 sudah lunas - tidak bisa dipindah/],
  ["a saved bill", () => save("P1", "A3", [rice, coffee]), /^Item yang dipilih tidak ada di bill/],
])("nothing moves if %s was paid meanwhile", async (_name, make, message) => {
  await make();
  const picked = await pick(1);
  await deleteSavedBillsWithNumber("P1", getDb());
  await run("UPDATE tr_saleshead SET status = 'paid'");
  const before = listOutbox().length;
  await expect(moveDishes(picked, "B2")).rejects.toThrow(message);
  expect(listOutbox()).toHaveLength(before);
  expect(await listTableOrders()).toEqual([]);
});

const bigRice = { ...rice, basePrice: 45_000 };
const cake: CartLine = { id: "m4", name: "Kue", basePrice: 31_555, qty: 1 };

test.each([
  [
    "paid dishes stay",
    [{ ...coffee, qty: 1, discount: 0 }, bigRice],
    25_200,
    [0, 1],
    [["B2", 47_300]],
  ],
  [
    "paid and unpaid dishes stay",
    [{ ...coffee, qty: 1, discount: 0 }, bigRice, cake],
    25_200,
    [0, 0, 1],
    [
      ["A3", 47_300],
      ["B2", 33_100],
    ],
  ],
])(
  "the price of moved dishes is rounded as a bill is, and no rounding difference is due: %s",
  async (...row) => {
    const [, items, amount, counts, unpaid] = row;
    const bill = { ...createEmptyBill({ modes: ["DINE IN"] }), lines: items };
    const { total: grandTotal, service, rounding } = billTotals(bill, getTillSettings());
    const charges = { serviceTotal: service, rounding };
    await save("P1", "A3", items);
    await saveSale({
      ...order,
      ...charges,
      items,
      grandTotal,
      payments: [{ method: "cash", amount }],
    });
    await moveDishes(await pick(...counts), "B2");
    expect((await listAmountsDue()).sort()).toEqual(unpaid);
    const heads = await query<Record<string, number>>("SELECT * FROM tr_saleshead");
    const sumOf = (column: string) => heads.reduce((sum, head) => sum + Number(head[column]), 0);
    expect(sumOf("grandTotal")).toBe(grandTotal);
    for (const head of heads) {
      expect(Number(head.subtotal) + Number(head.serviceCharge) + Number(head.rounding)).toBe(
        head.grandTotal,
      );
    }
  },
);

test("a guest can move a dish although the shares of the others were rounded up", async () => {
  const dish = (id: string): CartLine => ({ id, name: id, basePrice: 24_050, qty: 1 });
  await payPart(["a", "b", "c", "d"].map(dish), 24_100);
  for (const clientId of ["c2", "c3"]) {
    jest.setSystemTime(Date.now() + 60_000);
    const payments = [{ method: "cash", amount: 24_100 }];
    await appendGroupPayment("P1", { method: "cash", payments, clientId });
  }
  await moveDishes(await pick(0, 0, 0, 1), "B2");
  expect(await listAmountsDue()).toEqual([["B2", 23_900]]);
});
