import { watchStatements } from "../../../tests/unit/statements";
import { noteBackendDate } from "../../backend/api/backendClock";
import { setNotif } from "../../backend/notifications/preferences";
import { subscribeAppAlert } from "../../base/alerts";
import { exec, initDb } from "../../base/db/database";
import { setLang } from "../../base/i18n/language";
import { setJSON } from "../../base/store";
import { dbNowInTz } from "../../base/time/format";
import { unitPrinterModule } from "../../platform/printer.unit";
import { setTerminal } from "../../session/binding";
import { setDeviceRole } from "../../session/device/deviceRole";
import { fromBase64 } from "../printing/bytes";
import { pendingPrintCount } from "../printing/printQueue";
import { onTicketEvent, takeInTicket } from "./incomingTickets";

let printed: string[];
let isPrinterOff: boolean;
let events: string[];
const alerted = jest.fn();
subscribeAppAlert((alert) => alert && alerted(alert));
onTicketEvent(({ what, no }) => events.push(`${what} ${no}`));

beforeAll(() => {
  setLang("id");
  setTerminal({ terminalCode: "K01", branchId: "B001", branchName: "Kemang" });
});
beforeEach(async () => {
  [printed, events, isPrinterOff] = [[], [], false];
  await initDb();
  await exec("DELETE FROM tr_kitchenticket; DELETE FROM tr_printqueue");
  await setJSON("tamboru.printer.stations", [
    { id: "st-1", name: "Dapur", role: "Dapur", conn: "Bluetooth", address: "A", cpl: 32 },
  ]);
  setDeviceRole("dapur");
  setNotif({ autoPrintKitchen: true });
  unitPrinterModule.printBt = async (_, data) => {
    if (isPrinterOff) throw new Error("It is off.");
    printed.push(Buffer.from(fromBase64(data)).toString("latin1"));
    return data.length;
  };
});

const items = [{ name: "Kopi", qty: 2, note: "less ice" }];
const take = (changes: object = {}, type = "KITCHEN_TICKET") =>
  takeInTicket({ type, payload: { ticketId: "501", salesNum: "TRX-0012", items, ...changes } });

test("a ticket is printed once, whatever else is heard of it", async () => {
  await take();
  const words = printed.map((text) => text.match(/Tiket \d+|\dx Kopi|less ice/g));
  expect(words).toEqual([["Tiket 0012", "2x Kopi", "less ice"]]);
  await Promise.all([take(), take({ status: "Diproses" }), take()]);
  expect(printed).toHaveLength(1);
  expect(events).toEqual(["new TRX-0012", ...Array(3).fill("kept TRX-0012")]);
});

test("what a till tells after days without a network is neither new nor printed", async () => {
  const now = Date.now();
  const sold = (hoursAgo: number) => {
    const [day = "", time = ""] = dbNowInTz(new Date(now - hoursAgo * 3_600_000)).split(" ");
    return {
      salesNum: `TRX-B001-T01-${day.replaceAll("-", "")}-0012-3FA2`,
      time: time.slice(0, 5),
    };
  };
  await take({ ticketId: "1", ...sold(72) });
  await take({ ticketId: "2", ...sold(3) });
  expect(events.map((event) => event.split(" ")[0])).toEqual(["kept", "kept"]);
  expect(printed).toEqual([]);
  const { time } = sold(3);
  await take({ ticketId: "3", ...sold(0) });
  // A guest's order that a till has only now accepted.
  await take({ ticketId: "4", salesNum: "", orderId: 9, ticketNo: "TO-9", time });
  expect(printed).toHaveLength(2);
});

test("a kitchen whose clock is hours ahead prints what is asked of it", async () => {
  const now = new Date(Date.now() - 3 * 3_600_000);
  noteBackendDate(now.toUTCString());
  const [day = "", time = ""] = dbNowInTz(now).split(" ");
  await take({ salesNum: `TRX-B001-T01-${day.replaceAll("-", "")}-0012-3FA2`, time });
  noteBackendDate(new Date().toUTCString());
  expect(printed).toHaveLength(1);
});

test("the paper says which till the number is of", async () => {
  const day = dbNowInTz(new Date()).slice(0, 10).replaceAll("-", "");
  await take({ salesNum: `TRX-B1-K02-${day}-0019-AB12` });
  expect(printed).toEqual([expect.stringContaining("Tiket 0019 K02\n")]);
});

test("of a ticket that comes together with its voids, the paper has what is left", async () => {
  const dishes = (...names: string[]) => ({ items: names.map((name) => ({ name, qty: 1 })) });
  await Promise.all([
    take({ ticketId: "1", salesNum: "S-1", ...dishes("Sate", "Rawon") }),
    take({ ticketId: "1", salesNum: "S-1", ...dishes("Rawon") }),
    take({ ticketId: "2", salesNum: "S-2" }),
    take({ ticketId: "2", salesNum: "S-2", status: "Batal" }),
  ]);
  expect(printed).toEqual([expect.stringContaining("1x Rawon")]);
  expect(printed[0]).not.toContain("Sate");
});

test("a ticket that can't be read again is printed as it came", async () => {
  watchStatements((sql) => {
    if (sql.includes("ticketNo, ticket.salesNum")) throw new Error("disk I/O error");
  });
  await take();
  watchStatements();
  expect(printed).toEqual([expect.stringContaining("2x Kopi")]);
});

test("a printer that is off covers no ticket with a dialog", async () => {
  isPrinterOff = true;
  await take();
  expect(events).toEqual(["new TRX-0012", "unprinted TRX-0012"]);
  expect(alerted).not.toHaveBeenCalled();
  expect(await pendingPrintCount()).toBe(1);
});

test("a kitchen without a printer misses none, and keeps nothing for its first one", async () => {
  await setJSON("tamboru.printer.stations", []);
  await take();
  expect(events).toEqual(["new TRX-0012"]);
  expect(await pendingPrintCount()).toBe(0);
});

test("the kitchen's only printer prints what is made elsewhere too", async () => {
  await take({ salesNum: "", no: "TO-9", table: "Online" });
  expect(printed).toEqual([expect.stringContaining("CHECKER")]);
});

test.each<[string, () => unknown, () => Promise<void>, string[]]>([
  ["at a bar", () => setDeviceRole("full_access"), take, ["new TRX-0012"]],
  ["where nobody wants it", () => setNotif({ autoPrintKitchen: false }), take, ["new TRX-0012"]],
  ["at a till", () => setDeviceRole("kasir"), take, []],
  ["of another kind", () => {}, () => take({}, "kitchen_ticket"), []],
])("nothing is printed %s", async (_, prepare, act, heard) => {
  prepare();
  await act();
  expect(events).toEqual(heard);
  expect(printed).toEqual([]);
});
