import { openShop } from "../../../tests/unit/shop";
import { watchStatements } from "../../../tests/unit/statements";
import { exec } from "../../base/db/database";
import { setItem } from "../../base/store";
import { unitStore } from "../../platform/keyValue.unit";
import { saveSession } from "../../session/session";
import { loadBookings } from "../bookings/bookingList";
import { advanceBooking, createBooking } from "../bookings/bookings";
import { listActiveBookingsOfTable, reserveForNextGuests } from "../bookings/keptTables";
import { EMPTY_VIEW, showEvent, showSale } from "../displays/customerView";
import { subscribeDisplay } from "../displays/displayBus";
import { subscribeLocalSale } from "../displays/localSales";
import { mergeTables } from "../moves/tableActions";
import { createEmptyBill } from "../orders/bill";
import { createOpenBillStore } from "../orders/createOpenBillStore";
import { loadFloor } from "../orders/floor";
import { setOpenBill } from "../orders/openBill";
import { showBillBeingPaidOnDisplay, showOpenBillOnDisplay } from "../orders/publishedBill";
import { listSavedBills } from "../orders/savedBills";
import { storeBill } from "../orders/storeBill";
import { setGuestsLeftHandler, updateTimers } from "../tables/tableTimers";
import { buildFinalPayment } from "./buildFinalPayment";
import { loadCollected, storeCollected } from "./collected";
import { commitPayment } from "./commitPayment";
import { readPayBill } from "./payBill";

const items = [{ id: "m1", name: "Kopi", basePrice: 20_000, qty: 2 }];
const saveBill = (salesNum: string, table: string) =>
  storeBill({ title: table, mode: "DINE IN", items, salesNum, table });

beforeEach(async () => {
  await openShop();
  await exec(`INSERT INTO ms_table (id, tableNo, status) VALUES
    ('1', 'A1', 'kosong'), ('2', 'A2', 'kosong'), ('3', 'A3', 'kosong')`);
});
afterEach(() => watchStatements());

/** The states of the tables right after the payment, before any screen has loaded them. */
const loadTableStates = async () => (await loadFloor()).map(({ state }) => state);

const pay = (salesNum: string, table: string) => {
  const bill = readPayBill({ items, total: 42_000, mode: "DINE IN", salesNum, table });
  return commitPayment(buildFinalPayment(bill, [], `c-${salesNum}`, { method: "cash" }));
};

test("merged tables become free together with the last payment", async () => {
  await saveBill("N1", "A1");
  await saveBill("N2", "A2");
  await saveBill("N3", "A3");
  await mergeTables({ id: "1", number: "A1", total: 42_000 }, { id: "2", number: "A2" });
  await pay("N1", "A2");
  // A guest has gone on ordering at the other table.
  await saveBill("N4", "A1");
  await pay("N4", "A1");
  expect(await loadTableStates()).toEqual(["gabung", "gabung", "terisi"]);
  await pay("N2", "A2");
  expect(await loadTableStates()).toEqual(["kosong", "kosong", "terisi"]);
  expect(await listSavedBills()).toMatchObject([{ salesNum: "N3" }]);
});

test("a payment at another table than the saved one leaves no table occupied", async () => {
  await saveBill("N1", "A1");
  await pay("N1", "A2");
  expect(await loadTableStates()).toEqual(["kosong", "kosong", "kosong"]);
});

test("after guests have paid at once, their table is only kept for later bookings", async () => {
  setGuestsLeftHandler(reserveForNextGuests);
  const sari = { name: "Sari", phone: "", guests: "2", date: "Hari ini", note: "", time: "11:00" };
  await createBooking("B001", { ...sari, table: "A1" });
  const [booking] = await loadBookings("B001");
  if (booking) await advanceBooking("B001", booking);
  await createBooking("B001", { ...sari, name: "Budi", time: "19:00", table: "A2" });
  expect(await loadTableStates()).toEqual(["dipesan", "dipesan", "kosong"]);
  for (const table of ["A1", "A2"]) await pay(`N-${table}`, table);
  await updateTimers();
  expect(await loadTableStates()).toEqual(["kosong", "dipesan", "kosong"]);
  expect(listActiveBookingsOfTable(await loadBookings("B001"), "A1")).toEqual([]);
});

test("a payment is booked even if its table can't be freed", async () => {
  await saveBill("N1", "A1");
  watchStatements((sql) => {
    if (sql.startsWith("UPDATE ms_table")) throw new Error("locked");
  });
  expect(await pay("N1", "A1")).toMatchObject({ ok: true, isWhole: true });
  expect(await listSavedBills()).toEqual([]);
});

const cashTender = { id: "a", label: "Cash", method: "cash", amount: 5_000 };
const collected = { voucher: null, tipChoice: "none", tipText: "", tenders: [cashTender] } as const;
const payWithCash = () => {
  const share = { items, salesNum: "N1", splitGroup: true, orderTotal: 42_000, total: 15_000 };
  return commitPayment(
    buildFinalPayment(readPayBill(share), [cashTender], "c1", { method: "cash" }),
  );
};

test("cash that was added to a share doesn't count for the next guest, whose payment fails", async () => {
  await storeCollected("N1", collected);
  expect(await payWithCash()).toMatchObject({ ok: true });
  watchStatements((sql) => {
    if (sql.includes("INTO tr_salespayment")) throw new Error("locked");
  });
  expect(await payWithCash()).toMatchObject({ ok: false });
  expect(await loadCollected("N1")).toBeNull();
});

test("cash that was added to a share counts once, even if the app ends right after the booking", async () => {
  await storeCollected("N1", collected);
  let stored: [string, string][] = [];
  let isLocked = true;
  watchStatements((sql) => {
    if (!sql.includes("INTO tr_salespayment")) return;
    stored = [...unitStore.values];
    if (isLocked) throw new Error("locked");
  });
  const restartApp = async () => {
    for (const [key, text] of stored) await setItem(key, text);
    return loadCollected("N1");
  };
  expect(await payWithCash()).toMatchObject({ ok: false });
  expect(await restartApp()).toMatchObject({ tenders: [{ amount: 5_000 }] });
  isLocked = false;
  expect(await payWithCash()).toMatchObject({ ok: true });
  expect(await restartApp()).toBeNull();
});

test("the customer display thanks for a paid share, and then shows the next guest's amount", async () => {
  saveSession({ userId: "2", username: "bima" });
  let view = EMPTY_VIEW;
  const stops = [
    subscribeDisplay((event) => {
      view = showEvent(view, event);
    }),
    subscribeLocalSale((sale) => {
      view = showSale(view, sale);
    }),
  ];
  await saveBill("N1", "A1");
  const order = { ...createEmptyBill({ modes: ["DINE IN"] }), lines: items, salesNum: "N1" };
  const open = createOpenBillStore(order);
  const closeBill = setOpenBill(open);
  const stopShowingOpenBill = showOpenBillOnDisplay(open);
  const showAmountDue = (due: number) =>
    showBillBeingPaidOnDisplay({ salesNum: "N1", lines: items, total: 42_000, discount: 0, due });
  const share = { items, salesNum: "N1", splitGroup: true, orderTotal: 42_000 };
  const payShare = (total: number) =>
    commitPayment(
      buildFinalPayment(readPayBill({ ...share, total }), [], "c1", { method: "cash" }),
    );
  const wait = () => jest.advanceTimersByTimeAsync(1000);

  for (const due of [20_000, 12_000, 10_000]) {
    const stopShowingAmount = showAmountDue(due);
    await wait();
    expect(view.order).toMatchObject({ due, isPaid: false });
    await payShare(due);
    expect(view.order).toMatchObject({ total: 42_000, due, isPaid: true });
    await wait();
    stopShowingAmount();
    await wait();
    expect(view.order).toMatchObject({ due, isPaid: true });
  }
  stopShowingOpenBill();
  closeBill();
  for (const stop of stops) stop();
});
