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

const shown: DisplayEvent[] = [];
let stopShowing: () => void;

beforeEach(() => {
  setTerminal({ terminalCode: "KMGKSR1", branchId: "B001", branchName: "" });
  saveSession({ userId: "2", username: "bima" });
  jest.useFakeTimers();
  stopShowing = subscribeDisplay((event) => shown.push(event));
});
afterEach(() => {
  stopShowing();
  jest.useRealTimers();
});

const nothing = { type: "order", ticket: "-", items: [], total: 0, status: "open" };
const nasi = { id: "M1", name: "Nasi Goreng", basePrice: 27_500, qty: 2, discount: 1500 };
const teh = { id: "M2", name: "Es Teh", basePrice: 18_900, qty: 1 };
const lines = [
  { ...nasi, modifiers: [{ name: "Telur", price: 3000 }] },
  teh,
  { ...teh, id: "M3", voided: true },
];
const items = [
  { name: "Nasi Goreng", qty: 2, price: 30_500 },
  { name: "Es Teh", qty: 1, price: 18_900 },
];
const order = { type: "order", ticket: "-", items, total: 82_300, discount: 1500, status: "open" };

test("the customer display shows the open bill once the cashier pauses", async () => {
  const open = createOpenBillStore(createEmptyBill({ modes: ["DINE IN"] }));
  resendShownBill();
  await jest.advanceTimersByTimeAsync(1000);
  expect(shown).toEqual([]);
  const stop = showOpenBillOnDisplay(open);
  await jest.advanceTimersByTimeAsync(1000);
  expect(shown.splice(0)).toEqual([nothing]);

  for (const count of [1, 2, 3]) {
    open.change((bill) => ({ ...bill, lines: lines.slice(0, count) }));
    await jest.advanceTimersByTimeAsync(299);
  }
  expect(shown).toEqual([]);
  await jest.advanceTimersByTimeAsync(1);
  expect(shown.splice(0)).toEqual([order]);

  open.change((bill) => ({ ...bill, lines: lines.slice(2) }));
  await jest.advanceTimersByTimeAsync(1000);
  expect(shown.splice(0)).toEqual([nothing]);
  open.change((bill) => ({ ...bill, lines }));
  stop();
  await jest.advanceTimersByTimeAsync(1000);
  expect(shown.splice(0)).toEqual([nothing]);
});

test("the customer display shows a payment instead of the open bill", async () => {
  const open = createOpenBillStore({ ...createEmptyBill({ modes: ["DINE IN"] }), lines });
  const stop = showOpenBillOnDisplay(open);
  const ask = (due: number) =>
    showBillBeingPaidOnDisplay({ salesNum: "", lines, total: 90_300, discount: 1500, due });
  const stopAsking = ask(90_300);
  await jest.advanceTimersByTimeAsync(1000);
  stopAsking();
  const stopAskingRest = ask(50_000);
  open.change((bill) => ({ ...bill, lines: [...lines] }));
  await jest.advanceTimersByTimeAsync(1000);
  stopAskingRest();
  await jest.advanceTimersByTimeAsync(1000);
  const withTip = { ...order, total: 90_300 };
  expect(shown.splice(0)).toEqual([withTip, { ...withTip, due: 50_000 }, order]);
  stop();
});

test("after a void in a partly paid order, the shown total fits the amount due", async () => {
  await initDb();
  await exec(`INSERT INTO tr_saleshead (salesNum, status, subtotal, grandTotal, paidAmount)
      VALUES ('N1', 'open', 18900, 22100, 20000);
    INSERT INTO tr_salesmenu (id, salesNum, menuId, qty, price, subtotal)
      VALUES ('L1', 'N1', '${teh.id}', 1, 18900, 18900)`);
  const open = createOpenBillStore({
    ...createEmptyBill({ modes: ["DINE IN"] }),
    salesNum: "N1",
    lines: [teh],
  });
  const stop = showOpenBillOnDisplay(open);
  await jest.advanceTimersByTimeAsync(1000);
  // The sale keeps its service charge of 3,200.
  expect(shown.splice(0)).toMatchObject([{ total: 22_100, due: 2100 }]);
  stop();
});
