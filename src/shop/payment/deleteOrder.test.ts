import { openShop } from "../../../tests/unit/shop";
import { failStatement } from "../../../tests/unit/statements";
import { exec, query } from "../../base/db/database";
import { loadTablesWithDishes } from "../moves/dishRows";
import { moveDishes } from "../moves/moveDishes";
import { moveTable } from "../moves/moveTable";
import { type Bill, changeTable, createEmptyBill, withLines } from "../orders/bill";
import { toNewOrder } from "../orders/billParams";
import { createOpenBillStore } from "../orders/createOpenBillStore";
import { setOpenBill } from "../orders/openBill";
import { listSavedBills } from "../orders/savedBills";
import { storeBill } from "../orders/storeBill";
import { listTableOrders } from "../orders/tableOrders";
import { saveSale } from "../sales/saleWriter";
import { deleteCollected, storeCollected } from "./collected";
import { deleteOrder, deleteOrdersLeftEmpty } from "./deleteOrder";

const tea = { id: "m2", name: "Teh", basePrice: 12_000, qty: 1 };
const bill: Bill = {
  ...createEmptyBill({ modes: [] }),
  lines: [tea],
  salesNum: "N1",
  table: "A1",
};
const cash = { id: "c", method: "cash", label: "Tunai", amount: 5000 };

test.each([
  ["only saved by the till", [true], false, 0],
  ["saved by the cashier", [false], false, 1],
  ["saved by the cashier, and then by the till for a payment", [false, true], false, 1],
  ["only saved by the till, but with money taken for it", [true], true, 1],
])(
  "an order without dishes that is %s (%j, money taken: %j) leaves %i saved orders",
  async (_, stored, hasPaid, left) => {
    await openShop();
    for (const isKeptByTill of stored) await storeBill({ ...toNewOrder(bill), isKeptByTill });
    await deleteCollected("N1");
    if (hasPaid) {
      await storeCollected("N1", {
        voucher: null,
        tipChoice: "none",
        tipText: "",
        tenders: [cash],
      });
    }
    const open = createOpenBillStore(bill);
    const stop = deleteOrdersLeftEmpty(open);
    open.change((now) => withLines(now, []));
    await jest.advanceTimersByTimeAsync(10);
    // The order stays as long as it is on the cashier screen: its guests may order something else.
    expect(await listSavedBills()).toHaveLength(1);
    open.load(createEmptyBill({ modes: [] }));
    await jest.advanceTimersByTimeAsync(10);
    expect(await listSavedBills()).toHaveLength(left);
    stop();
  },
);

const rice = { id: "m3", name: "Nasi", basePrice: 20_000, qty: 1 };
const coffee = { id: "m1", name: "Kopi", basePrice: 15_000, qty: 1 };
const moveRice = async () => {
  const [, table] = (await loadTablesWithDishes()).open;
  await moveDishes(table?.rows[0]?.portions ?? [], "A1");
};
const deleteTea = async () => {
  const order = (await listSavedBills()).find(({ salesNum }) => salesNum === "N1");
  if (order) await deleteOrder(order);
};

/** `next`: the table that the cashier chooses for the next guests, before the order changes. */
test.each<[string, () => Promise<unknown>, next: string, orders: string[]]>([
  ["changes its table", () => moveTable("A1", "A3"), "", ["A2 Nasi", "A3 Kopi"]],
  ["gets dishes from another table", moveRice, "B1", ["A1 Teh Nasi", "B1 Kopi"]],
  ["is deleted", deleteTea, "B1", ["A2 Nasi", "B1 Kopi"]],
])(
  "when an order without dishes %s, each dish stays with its guests",
  async (_, act, next, orders) => {
    await openShop();
    await exec(`INSERT INTO ms_table (id, tableNo, status) VALUES
    ('1', 'A1', 'kosong'), ('2', 'A2', 'kosong'), ('3', 'A3', 'kosong'), ('4', 'B1', 'kosong')`);
    await storeBill({ ...toNewOrder(bill), isKeptByTill: true });
    await storeBill({ ...toNewOrder({ ...bill, lines: [rice], salesNum: "N2", table: "A2" }) });
    const open = createOpenBillStore(bill);
    const close = setOpenBill(open);
    const stop = deleteOrdersLeftEmpty(open);
    open.change((now) => withLines(now, []));
    if (next) open.change((now) => changeTable(now, next));
    await act();
    await jest.advanceTimersByTimeAsync(10);
    open.change((now) => withLines(now, [...now.lines, coffee]));
    close();
    stop();
    await jest.advanceTimersByTimeAsync(10);
    const saved = (await listSavedBills()).map(({ table, items }) =>
      [table, ...items.map(({ name }) => name)].join(" "),
    );
    expect(saved.sort()).toEqual(orders);
  },
);

test("the moved part of a partly paid order can be deleted with its sale, but the rest can't", async () => {
  await openShop();
  await exec(
    "INSERT INTO ms_table (id, tableNo, status) VALUES ('1', 'A1', 'kosong'), ('2', 'A2', 'kosong')",
  );
  const order = { mode: "DINE IN", table: "A1", salesNum: "N1", items: [tea, coffee] };
  await storeBill({ ...order, title: "" });
  await saveSale({
    ...order,
    tableId: "A1",
    method: "cash",
    grandTotal: 27_000,
    payments: [{ method: "cash", amount: 5000 }],
  });
  const [table] = (await loadTablesWithDishes()).open;
  await moveDishes(table?.rows.find(({ line }) => line.id === "m1")?.portions ?? [], "A2");
  const find = async (at: string) => (await listSavedBills()).find((saved) => saved.table === at);
  const [moved, rest] = [await find("A2"), await find("A1")];
  if (!moved || !rest) throw new Error("not moved");

  await expect(deleteOrder(rest)).rejects.toThrow();
  for (let nth = 1; await find("A2"); nth += 1) {
    await failStatement(nth, () => Promise.allSettled([deleteOrder(moved), deleteOrder(moved)]));
    const left = (await listTableOrders()).filter(({ table }) => table === "A2");
    expect(left).toHaveLength((await find("A2")) ? 1 : 0);
  }
  expect(await listTableOrders()).toMatchObject([{ salesNum: "N1", table: "A1" }]);
  expect(await query("SELECT status FROM ms_table")).toEqual([
    { status: "terisi" },
    { status: "kosong" },
  ]);
  expect(await query("SELECT qty FROM ms_branchmenu WHERE menuId = 'm1'")).toEqual([{ qty: 2 }]);
});
