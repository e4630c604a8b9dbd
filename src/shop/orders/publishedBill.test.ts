import { exec, initDb } from "../../base/db/database";
import { setTerminal } from "../../session/binding";
import { saveSession } from "../../session/session";
import { subscribeDisplay } from "../displays/displayBus";
import type { DisplayEvent } from "../displays/displayEvents";
import { createEmptyBill } from "./bill";
import { createOpenBillStore } from "./createOpenBillStore";
import {
  resendShownBill,
  showBillBeingPaidOnDisplay,
  showOpenBillOnDisplay,
} from "./publishedBill";

const shownEvents: DisplayEvent[] = [];
let stopShowing: () => void;

beforeEach(() => {
  setTerminal({ terminalCode: "KMGKSR1", branchId: "B001", branchName: "" });
  saveSession({ userId: "2", username: "bima" });
  jest.useFakeTimers();
  stopShowing = subscribeDisplay((event) => shownEvents.push(event));
});
afterEach(() => {
  stopShowing();
  jest.useRealTimers();
});

const noOrder = { type: "order", ticket: "-", items: [], total: 0, status: "open" };
const rice = { id: "M1", name: "Nasi Goreng", basePrice: 27_500, qty: 2, discount: 1500 };
const tea = { id: "M2", name: "Es Teh", basePrice: 18_900, qty: 1 };
const lines = [
  { ...rice, modifiers: [{ name: "Telur", price: 3000 }] },
  tea,
  { ...tea, id: "M3", voided: true },
];
const items = [
  { name: "Nasi Goreng", qty: 2, price: 30_500 },
  { name: "Es Teh", qty: 1, price: 18_900 },
];
const order = { type: "order", ticket: "-", items, total: 82_300, discount: 1500, status: "open" };

test("the customer display shows the open bill once the cashier pauses", async () => {
  const billStore = createOpenBillStore(createEmptyBill({ modes: ["DINE IN"] }));
  resendShownBill();
  await jest.advanceTimersByTimeAsync(1000);
  expect(shownEvents).toEqual([]);
  const stop = showOpenBillOnDisplay(billStore);
  await jest.advanceTimersByTimeAsync(1000);
  expect(shownEvents.splice(0)).toEqual([noOrder]);

  for (const count of [1, 2, 3]) {
    billStore.change((bill) => ({ ...bill, lines: lines.slice(0, count) }));
    await jest.advanceTimersByTimeAsync(299);
  }
  expect(shownEvents).toEqual([]);
  await jest.advanceTimersByTimeAsync(1);
  expect(shownEvents.splice(0)).toEqual([order]);

  billStore.change((bill) => ({ ...bill, lines: lines.slice(2) }));
  await jest.advanceTimersByTimeAsync(1000);
  expect(shownEvents.splice(0)).toEqual([noOrder]);
  billStore.change((bill) => ({ ...bill, lines }));
  stop();
  await jest.advanceTimersByTimeAsync(1000);
  expect(shownEvents.splice(0)).toEqual([noOrder]);
});

test("the customer display shows a payment instead of the open bill", async () => {
  const billStore = createOpenBillStore({ ...createEmptyBill({ modes: ["DINE IN"] }), lines });
  const stop = showOpenBillOnDisplay(billStore);
  const showPayment = (due: number) =>
    showBillBeingPaidOnDisplay({ salesNum: "", lines, total: 90_300, discount: 1500, due });
  const endPayment = showPayment(90_300);
  await jest.advanceTimersByTimeAsync(1000);
  endPayment();
  const endSecondPayment = showPayment(50_000);
  billStore.change((bill) => ({ ...bill, lines: [...lines] }));
  await jest.advanceTimersByTimeAsync(1000);
  endSecondPayment();
  await jest.advanceTimersByTimeAsync(1000);
  const withTip = { ...order, total: 90_300 };
  expect(shownEvents.splice(0)).toEqual([withTip, { ...withTip, due: 50_000 }, order]);
  stop();
});

test("after a void in a partly paid order, the shown total fits the amount due", async () => {
  await initDb();
  await exec(`INSERT INTO tr_saleshead (salesNum, status, subtotal, grandTotal, paidAmount)
      VALUES ('N1', 'open', 18900, 22100, 20000);
    INSERT INTO tr_salesmenu (id, salesNum, menuId, qty, price, subtotal)
      VALUES ('L1', 'N1', '${tea.id}', 1, 18900, 18900)`);
  const billStore = createOpenBillStore({
    ...createEmptyBill({ modes: ["DINE IN"] }),
    salesNum: "N1",
    lines: [tea],
  });
  const stop = showOpenBillOnDisplay(billStore);
  await jest.advanceTimersByTimeAsync(1000);
  // The sale keeps its service charge of 3,200.
  expect(shownEvents.splice(0)).toMatchObject([{ total: 22_100, due: 2100 }]);
  stop();
});
