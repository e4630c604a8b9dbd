import { setTerminal } from "../../session/server";
import { subscribeDisplay } from "../displays/displayBus";
import type { DisplayEvent } from "../displays/displayEvents";
import { emptyBill } from "./bill";
import { createOpenBill } from "./openBill";
import { publishWhileOpen } from "./publishedBill";

test("the guest sees what is rung up, once the taps have paused", () => {
  setTerminal({ terminalCode: "KMGKSR1", branchId: "B001", branchName: "" });
  jest.useFakeTimers();
  const shown: DisplayEvent[] = [];
  const stopShowing = subscribeDisplay((event) => shown.push(event));
  const open = createOpenBill(emptyBill({ modes: ["DINE IN"] }));
  const stop = publishWhileOpen(open);
  jest.advanceTimersByTime(1000);
  const nothing = { type: "order", ticket: "-", items: [], total: 0, status: "open" };
  expect(shown.splice(0)).toEqual([nothing]);

  const nasi = { id: "M1", name: "Nasi Goreng", basePrice: 27_500, qty: 2, discount: 1500 };
  const teh = { id: "M2", name: "Es Teh", basePrice: 18_900, qty: 1 };
  const lines = [
    { ...nasi, modifiers: [{ name: "Telur", price: 3000 }] },
    teh,
    { ...teh, id: "M3", voided: true },
  ];
  for (const count of [1, 2, 3]) {
    open.change((bill) => ({ ...bill, lines: lines.slice(0, count) }));
    jest.advanceTimersByTime(299);
  }
  expect(shown).toEqual([]);
  jest.advanceTimersByTime(1);
  const items = [
    { name: "Nasi Goreng", qty: 2, price: 30_500 },
    { name: "Es Teh", qty: 1, price: 18_900 },
  ];
  expect(shown).toEqual([{ type: "order", ticket: "-", items, total: 82_300, status: "open" }]);

  open.change((bill) => ({ ...bill, lines: lines.slice(2) }));
  jest.advanceTimersByTime(1000);
  expect(shown[1]).toEqual(nothing);
  open.change((bill) => ({ ...bill, lines }));
  stop();
  jest.advanceTimersByTime(1000);
  expect(shown).toHaveLength(2);
  stopShowing();
  jest.useRealTimers();
});
