import { connectDevice } from "../../../tests/unit/device";
import { apiGet } from "../../backend/api/httpRequests";
import { setNotif } from "../../backend/notifications/preferences";
import { exec, initDb, run } from "../../base/db/database";
import { setLang } from "../../base/i18n/language";
import { setJSON } from "../../base/store";
import { unitPrinterModule } from "../../platform/printer.unit";
import { setTerminal } from "../../session/binding";
import { setDeviceRole } from "../../session/device/deviceRole";
import { fromBase64 } from "../printing/bytes";
import { pendingPrintCount } from "../printing/printQueue";
import { drainPrintQueue, onQueueEmpty, setQueuedTicketReview } from "../printing/sendPrints";
import { saveSale } from "../sales/saleWriter";
import { persistVoid } from "../voids/voidSale";
import { persistKitchenStatus } from "./changeTicket";
import { receiveTicket } from "./incomingTickets";
import { NO_MENU } from "./kitchenMenu";
import { printTicket } from "./printTicket";
import { reviewQueuedTicket } from "./reviewQueuedTicket";
import { readStoredTicket } from "./storedTickets";

test("after a printer outage, only the tickets are printed that the kitchen still needs", async () => {
  setLang("id");
  setTerminal({ terminalCode: "K01", branchId: "B001", branchName: "Kemang" });
  setQueuedTicketReview(reviewQueuedTicket);
  await initDb();
  const station = { id: "st-1", name: "Dapur", role: "Dapur", conn: "Bluetooth", address: "A" };
  await setJSON("tamboru.printer.stations", [station]);
  unitPrinterModule.printBt = () => Promise.reject(new Error("off"));
  for (const no of ["1", "2", "3", "4", "5", "6"]) {
    const status = no === "5" ? "Selesai" : "Baru";
    await run(
      `INSERT INTO tr_kitchenticket (id, ticketNo, salesNum, status, createdAt, updatedAt)
       VALUES ('kt-' || ?1, ?1, ?1, ?2, '2026-01-01', '2026-01-01')`,
      [no, status],
    );
    const items = [{ name: "Kopi", qty: 1 }];
    const ticket = { id: `kt-${no}`, no, salesNum: no, table: "", mode: "", time: "", items };
    await printTicket({ ...ticket, status, branchId: "" }, NO_MENU, { isQuiet: true });
  }
  await persistKitchenStatus("kt-1", "Selesai");
  await persistKitchenStatus("kt-2", "Batal");
  await persistKitchenStatus("kt-6", "Batal");
  const hoursAgo = new Date(Date.now() - 3 * 3_600_000).toISOString();
  await run("UPDATE tr_printqueue SET createdAt = ? WHERE target ->> '$.ticket.id' = 'kt-3'", [
    hoursAgo,
  ]);

  const printed: (string | undefined)[] = [];
  unitPrinterModule.printBt = async (_, data) => {
    const text = Buffer.from(fromBase64(data)).toString("latin1");
    printed.push(/Tiket \d/.exec(text)?.[0]);
    return data.length;
  };
  const onEmpty = jest.fn();
  onQueueEmpty(onEmpty);
  await drainPrintQueue();
  expect(onEmpty).toHaveBeenCalledTimes(1);
  // Ticket 5 was already served when it was printed, so somebody wanted it on paper.
  expect(printed).toEqual(["Tiket 3", "Tiket 4", "Tiket 5"]);
  expect(await pendingPrintCount()).toBe(0);
});

describe("a ticket that was queued for its printer is printed", () => {
  const dishes = [
    { name: "Sate Lilit", qty: 2, note: "pedas" },
    { name: "Cireng", qty: 2 },
  ];
  let printouts: string[][];
  let linePattern: RegExp;

  beforeEach(async () => {
    printouts = [];
    linePattern = /\dx .*|\* .*/g;
    setDeviceRole("dapur");
    setNotif({ autoPrintKitchen: true });
    await exec("DELETE FROM tr_kitchenticket; DELETE FROM tr_printqueue");
    unitPrinterModule.printBt = () => Promise.reject(new Error("off"));
  });

  const switchPrinterOn = async () => {
    unitPrinterModule.printBt = async (_, data) => {
      const text = Buffer.from(fromBase64(data)).toString("latin1");
      printouts.push(text.match(linePattern) ?? []);
      return data.length;
    };
    await drainPrintQueue();
    expect(await pendingPrintCount()).toBe(0);
  };
  const receive = (items: object[]) =>
    receiveTicket({ type: "KITCHEN_TICKET", payload: { ticketId: "T1", salesNum: "S-1", items } });

  test.each<[string, object[], string[][]]>([
    [
      "without voided pieces",
      dishes.map((dish) => ({ ...dish, qty: 1 })),
      [["1x Sate Lilit", "* pedas", "1x Cireng"]],
    ],
    [
      "with a dish that is now for another table",
      [
        { name: "Cireng", qty: 1 },
        { name: "Cireng", qty: 1, note: "-> B2" },
      ],
      [["1x Cireng", "1x Cireng", "* -> B2"]],
    ],
    [
      "without dishes that have joined it since",
      [...dishes, { name: "Cireng", qty: 1 }, { name: "Kopi", qty: 1 }],
      [["2x Sate Lilit", "* pedas", "2x Cireng"]],
    ],
    [
      "without pieces that were ordered later",
      dishes.map((dish) => ({ ...dish, qty: 3 })),
      [["2x Sate Lilit", "* pedas", "2x Cireng"]],
    ],
    ["not at all if only other dishes are left on it", [{ name: "Kopi", qty: 1 }], []],
  ])("%s", async (_, now, expected) => {
    await receive(dishes);
    await receive(now);
    await switchPrinterOn();
    expect(printouts).toEqual(expected);
  });

  test("once for a sale of this till, even if it was printed several times", async () => {
    const items = [
      { id: "m2", name: "Nasi", basePrice: 28_000, qty: 3 },
      { id: "m3", name: "Teh", basePrice: 12_000, qty: 2 },
    ];
    const payments = [{ method: "cash", amount: 1 }];
    await saveSale({ salesNum: "S-2", items, method: "cash", grandTotal: 108_000, payments });
    for (let piece = 0; piece < 2; piece += 1) {
      const ticket = await readStoredTicket("kt-S-2");
      if (ticket) await printTicket(ticket, NO_MENU, { isQuiet: true });
      await persistVoid("S-2", [{ id: "m2", qty: 1 }], "");
    }
    await switchPrinterOn();
    expect(printouts).toEqual([["1x Nasi", "2x Teh"]]);
  });

  test.each(["T1", "kt-S-3"])("with the guests' new table: %s", async (ticketId) => {
    // The ticket "kt-S-3" belongs to a sale of this device.
    if (ticketId !== "T1") {
      const items = [{ id: "m2", name: "Nasi", basePrice: 28_000, qty: 3 }];
      const payments = [{ method: "cash", amount: 1 }];
      const sale = { salesNum: "S-3", items, method: "cash", grandTotal: 84_000, payments };
      await saveSale({ ...sale, tableId: "A3", mode: "DINE IN" });
    }
    const payload = { ticketId: "T1", salesNum: "S-3", items: dishes };
    const receiveAtTable = (table: string, mode: string) =>
      receiveTicket({ type: "KITCHEN_TICKET", payload: { ...payload, table, mode } });
    await receiveAtTable("A3", "DINE_IN");
    if (ticketId === "T1") await receiveAtTable("C1", "TAKE_AWAY");
    else await run("UPDATE tr_saleshead SET tableNo = 'C1', salesMode = 'TAKE AWAY'");
    linePattern = /Meja: .*|DINE.*|TAKE.*|\dx .*/g;
    await switchPrinterOn();
    expect(printouts).toEqual([["Meja: C1", "TAKE AWAY", "2x Sate Lilit", "2x Cireng"]]);
  });

  test("as it was if it isn't stored any more", async () => {
    await receive(dishes);
    await exec("DELETE FROM tr_kitchenticket");
    await switchPrinterOn();
    expect(printouts).toEqual([["2x Sate Lilit", "* pedas", "2x Cireng"]]);
  });

  const HOUR_MS = 3_600_000;
  /**
   * All numbers are hours. `waited`: how long the ticket was queued. `setBefore`, `setBack` and
   * `setOn`: how far the device's clock was set before the ticket arrived, when it arrived, and
   * afterwards.
   */
  type Clock = {
    waited: number;
    setBefore?: number;
    setBack?: number;
    setOn?: number;
    isOffline?: boolean;
  };

  test.each<[string, Clock, number]>([
    ["not at all after eight hours", { waited: 8.1 }, 0],
    ["after less than eight hours", { waited: 7.9 }, 1],
    ["if the clock was set forward meanwhile", { waited: 0, setOn: 9 }, 1],
    ["if the clock was wrong and has been corrected", { setBefore: -9, waited: 0, setOn: 9 }, 1],
    ["if the clock was wrong for some time", { setBack: 9, waited: 0 }, 1],
    ["if nobody knows whether the clock was set", { waited: 9, setOn: 0.1, isOffline: true }, 1],
  ])("%s", async (_, clock, expected) => {
    const { setBefore = 0, setBack = 0, waited, setOn = 0, isOffline = false } = clock;
    const backend = await connectDevice();
    const now = jest.spyOn(Date, "now");
    const start = Date.now();
    now.mockImplementation(() => start + setBefore * HOUR_MS);
    await apiGet("");
    now.mockImplementation(() => start + (setBefore - setBack) * HOUR_MS);
    await receive(dishes);
    const madeAt = new Date(start + (setBefore - setBack - waited) * HOUR_MS).toISOString();
    await run("UPDATE tr_printqueue SET createdAt = ?", [madeAt]);
    now.mockImplementation(() => start + (setBefore + setOn) * HOUR_MS);
    if (isOffline) await backend.close();
    await switchPrinterOn();
    expect(printouts).toHaveLength(expected);
    now.mockRestore();
    if (!isOffline) await backend.close();
  });
});
