import { openShop } from "../../../tests/unit/shop";
import { watchStatements } from "../../../tests/unit/statements";
import { keepOnlyItems, listOutbox, queueStoredEntries } from "../../backend/outbox/outbox";
import { listStoredEntries } from "../../backend/outbox/storedEntries";
import { exec, query, queryFirst, run } from "../../base/db/database";
import { createEmptyBill } from "../orders/bill";
import { createOpenBillStore } from "../orders/createOpenBillStore";
import { loadFloor } from "../orders/floor";
import { setOpenBill } from "../orders/openBill";
import { loadTablesForMoves } from "../orders/openTables";
import { listSavedBills } from "../orders/savedBills";
import { storeBill } from "../orders/storeBill";
import { saveAndQueueSale } from "../sales/saleWriter";
import { moveTable } from "./moveTable";

const items = [{ id: "m1", name: "Kopi", basePrice: 50_000, qty: 2 }];
const save = (salesNum: string, table: string, customer: string) =>
  storeBill({ title: table, mode: "DINE IN", items, salesNum, table, customer });

beforeEach(async () => {
  await openShop();
  await exec(`INSERT INTO ms_table (id, tableNo, status) VALUES
    ('3', 'A-03', 'kosong'), ('5', 'B2', 'kosong')`);
});
afterEach(() => watchStatements());

const queued = () => listOutbox().map(({ payload }) => payload);

test("guests change tables with their order, and their timer goes on", async () => {
  await save("N1", "A3", "Budi");
  jest.advanceTimersByTime(75 * 60_000);
  expect(await moveTable("A-03", "B2")).toBe(105_000);
  expect(await listSavedBills()).toMatchObject([
    { salesNum: "N1", table: "B2", title: expect.stringMatching(/ B2 · Budi$/) },
  ]);
  expect(await loadFloor()).toMatchObject([
    { no: "A3", state: "kosong", seatedMin: null },
    { no: "B2", state: "terisi", seatedMin: 75, total: 105_000 },
  ]);
  expect(queued().at(-1)).toMatchObject({
    op: "move-table",
    from: "A-03",
    to: "B2",
    total: 105_000,
  });
  expect(await moveTable("A-03", "B2")).toBeNull();
});

/** Opens the saved order N1 on the cashier screen, with `qty` coffees. */
function openN1(qty: number): () => void {
  const lines = qty > 0 ? items.map((line) => ({ ...line, qty })) : [];
  const bill = { ...createEmptyBill({ modes: [] }), lines, salesNum: "N1", table: "A3" };
  return setOpenBill(createOpenBillStore(bill));
}

const listPieces = async () =>
  (await listSavedBills()).map(({ table, items: [line] }) => `${table}: ${line?.qty}`);

test("only a move from its own table saves the order on the cashier screen", async () => {
  await save("N1", "A3", "Budi");
  await save("N2", "B2", "Sari");
  const close = openN1(3);
  await loadTablesForMoves();
  await moveTable("B2", "C1");
  expect(await listPieces()).toEqual(["C1: 2", "A3: 2"]);
  await moveTable("A3", "B2");
  expect(await listPieces()).toEqual(["C1: 2", "B2: 3"]);
  close();
});

test.each([
  // The amounts include 5 % service.
  { onScreen: 1, paid: 0, moved: 52_500 },
  { onScreen: 3, paid: 0, moved: 157_500 },
  { onScreen: 3, paid: 40_000, moved: 112_500 },
  // The order moves as it was saved, because the screen may be used for the next guests.
  { onScreen: 0, paid: 0, moved: 105_000 },
])(
  "an amount due of $moved is shown and moves, with $onScreen coffees on the cashier screen and $paid paid",
  async ({ onScreen, paid, moved }) => {
    await save("N1", "A3", "Budi");
    const payments = [{ method: "cash", amount: paid }];
    const sale = { salesNum: "N1", clientId: "c1", tableId: "A3", method: "cash", items };
    if (paid > 0) await saveAndQueueSale({ ...sale, grandTotal: 100_000, payments });
    const close = openN1(onScreen);
    expect((await loadTablesForMoves()).open).toMatchObject([{ number: "A-03", total: moved }]);
    expect(await moveTable("A3", "B2")).toBe(moved);
    close();
  },
);

test("a table is free after a move, even if its order was still being saved", async () => {
  for (let steps = 0; steps < 100; steps += 1) {
    const saved = save("N1", "A3", "Budi");
    // Begins the move at another moment of the saving each time.
    for (let step = 0; step < steps; step += 1) await null;
    await moveTable("A3", "B2");
    await saved;
    expect(await loadFloor()).toMatchObject([{ state: "kosong" }, { state: "terisi" }]);
  }
});

test("a partly paid order moves too, and the backend gets its new table", async () => {
  const bill = { salesNum: "N1", clientId: "c1", tableId: "A3", method: "cash", items };
  const sale = { ...bill, grandTotal: 100_000, payments: [{ method: "cash", amount: 40_000 }] };
  await save("N1", "A3", "");
  await saveAndQueueSale(sale);
  await save("N2", "A3", "");
  await run(
    "INSERT INTO tr_saleshead (salesNum, client_id, tableNo, onlineOrderId, grandTotal) VALUES ('N3', 'c3', ' A3', '57', 9)",
  );
  await run(
    "INSERT INTO tr_saleshead (salesNum, client_id, tableNo, onlineOrderId, grandTotal) VALUES ('N4', 'c4', 'B2', '58', 9)",
  );
  await moveTable("A3", "B2");
  const heads = await query("SELECT tableNo, syncDate FROM tr_saleshead ORDER BY salesNum");
  expect(heads).toMatchObject([{ tableNo: "B2", syncDate: null }, { tableNo: "B2" }, {}]);
  const [saleEntry] = await listStoredEntries();
  expect(saleEntry?.payload).toMatchObject({ salesNum: "N1", tableId: "B2" });
  const payloads = queued();
  expect(payloads.find(({ salesNum, op }) => salesNum === "N1" && !op)).toMatchObject({
    tableId: "B2",
  });
  expect(payloads.filter(({ op }) => op === "move-table-kr")).toMatchObject([
    { serverId: "57", to: "B2", salesNum: "N3" },
  ]);
  // As if the app had ended before the outbox was stored.
  keepOnlyItems([]);
  await queueStoredEntries();
  expect(queued()).toMatchObject([
    { salesNum: "N1", tableId: "B2" },
    { op: "move-table", from: "A3", to: "B2" },
    { op: "move-table-kr", salesNum: "N3" },
  ]);
});

test("if the last statement of a move fails, nothing has moved", async () => {
  await save("N1", "A3", "");
  const before = queued().length;
  watchStatements((sql, [state]) => {
    if (sql.startsWith("UPDATE ms_table") && state === "terisi") throw new Error("disk full");
  });
  await expect(moveTable("A3", "B2")).rejects.toThrow("disk full");
  watchStatements();
  expect(await listSavedBills()).toMatchObject([{ table: "A3" }]);
  expect(await queryFirst("SELECT status FROM ms_table WHERE id = '3'")).toEqual({
    status: "terisi",
  });
  expect(queued()).toHaveLength(before);
});
