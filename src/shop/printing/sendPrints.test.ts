import { clearAppLog, loadAppLog } from "../../base/appLog";
import { exec, initDb, query, run } from "../../base/db/database";
import { tr } from "../../base/i18n/lookup";
import { setJSON } from "../../base/store";
import { permissions, unitPermissions, unitPrinterModule } from "../../platform/printer.unit";
import { fromBase64, toBase64 } from "./bytes";
import { printQueueSlip } from "./printDocument";
import { decodeDocument, readPrintJobDetails } from "./printJob";
import { pendingPrintCount } from "./printQueue";
import { drainPrintQueue, onQueueEmpty } from "./sendPrints";
import type { PrinterStation } from "./station";
import { sendTestPrint } from "./testPrint";
import { openCashDrawer } from "./transport";

/** What the printers have printed, each with its printer's address. */
let printouts: string[];
/** The addresses of printers that are switched off. */
let off: string[];

const setPrinters = (...addresses: string[]) =>
  setJSON(
    "tamboru.printer.stations",
    addresses.map((address, index) => {
      const station = { id: `st-${index}`, name: `P${index}`, role: "Kasir", cpl: 32 };
      return { ...station, conn: "Bluetooth", address, isDefault: index === 0 };
    }),
  );

const print = (queueNo: string) => printQueueSlip({ queueNo, branch: "Kemang" });

const waitForNextTurn = () => new Promise(setImmediate);

beforeAll(() => {
  jest.useFakeTimers({ doNotFake: ["nextTick", "setImmediate", "queueMicrotask"] });
});
beforeEach(async () => {
  [printouts, off] = [[], []];
  permissions.systemVersion = 0;
  await initDb();
  await exec("DELETE FROM tr_printqueue");
  await setPrinters("A");
  unitPrinterModule.printBt = async (address, data) => {
    await waitForNextTurn();
    const no = /S\d/.exec(Buffer.from(fromBase64(data)).toString("latin1"))?.[0];
    if (off.includes(address) || off.includes(`${no}`)) throw new Error("off");
    printouts.push(`${address} ${no}`);
    return data.length;
  };
});

// This test must run first: the other ones leave the timer running.
test("queued documents are sent again every 20 seconds until all are printed", async () => {
  off = ["A"];
  await print("S1");
  for (const isOff of [true, false]) {
    if (!isOff) off = [];
    await jest.advanceTimersByTimeAsync(29_000);
    for (let turn = 0; turn < 200; turn += 1) await waitForNextTurn();
  }
  expect(printouts).toEqual(["A S1"]);
  await jest.advanceTimersByTimeAsync(29_000);
  for (let turn = 0; turn < 200; turn += 1) await waitForNextTurn();
  expect(jest.getTimerCount()).toBe(0);
});

test("each document is stored before the printer has answered for the first", async () => {
  let answer = () => {};
  unitPrinterModule.printBt = () =>
    new Promise((_, reject) => {
      answer = () => reject(new Error("off"));
    });
  const results = ["S1", "S2", "S3"].map(print);
  while ((await pendingPrintCount()) < 3) await waitForNextTurn();
  answer();
  // The later documents fail with the first one: the printer isn't tried again for each.
  expect(await Promise.all(results)).toEqual(
    Array(3).fill(expect.objectContaining({ ok: false, detail: "off", queued: true })),
  );
});

test("after an outage all documents are printed once and in order, also if the printer has a new address", async () => {
  off = ["A"];
  for (const no of ["S1", "S2", "S3"]) await print(no);
  // Printed again by the user, because it didn't come out.
  await print("S3");
  for (let attempt = 0; attempt < 5; attempt += 1) await drainPrintQueue();
  await setPrinters("B");
  await Promise.all([drainPrintQueue(), print("S4"), drainPrintQueue()]);
  expect(printouts).toEqual(["B S1", "B S2", "B S3", "B S4"]);
  expect(await pendingPrintCount()).toBe(0);
});

test("a printer that is off delays only its own documents, and a document that can't be printed delays no other for long", async () => {
  await setPrinters("A", "B");
  off = ["A", "S2"];
  await print("S1");
  await run(
    `INSERT INTO tr_printqueue SELECT 'second', ?, json_set(target, '$.station', 'st-1'), status, createdAt
     FROM tr_printqueue`,
    [toBase64(Buffer.from("S2"))],
  );
  await run(
    `INSERT INTO tr_printqueue SELECT 'third', ?, target, status, createdAt
     FROM tr_printqueue WHERE id = 'second'`,
    [toBase64(Buffer.from("S3"))],
  );
  const onEmpty = jest.fn();
  const stop = onQueueEmpty(onEmpty);
  for (let attempt = 0; attempt < 5; attempt += 1) await drainPrintQueue();
  expect(printouts).toEqual(["B S3"]);
  expect(await pendingPrintCount()).toBe(2);
  expect(onEmpty).not.toHaveBeenCalled();
  off = [];
  await drainPrintQueue();
  expect(onEmpty).toHaveBeenCalledTimes(1);
  stop();
});

test("a document printed during an attempt on a dead printer fails with that attempt", async () => {
  off = ["A"];
  await print("S1");
  for (let attempt = 0; attempt < 5; attempt += 1) await drainPrintQueue();
  const attempts = jest.spyOn(unitPrinterModule, "printBt");
  const drain = drainPrintQueue();
  while (attempts.mock.calls.length === 0) await waitForNextTurn();
  expect(await print("S2")).toMatchObject({ ok: false, queued: true });
  expect(attempts).toHaveBeenCalledTimes(1);
  await drain;
});

test("documents that can't be read or have no printer stay in the queue", async () => {
  await setPrinters();
  await print("S1");
  await run("INSERT INTO tr_printqueue (id, payload, target) VALUES ('odd', '*', 'P0')");
  await drainPrintQueue();
  expect(await pendingPrintCount()).toBe(2);
  await setPrinters("A");
  await drainPrintQueue();
  expect(printouts).toEqual(["A S1"]);
  expect(await query("SELECT id FROM tr_printqueue")).toEqual([{ id: "odd" }]);
});

test("who refuses Bluetooth is asked once for all printers, and again for a new document or the drawer", async () => {
  await setPrinters("A", "B");
  unitPermissions.refused = ["BLUETOOTH_CONNECT"];
  permissions.systemVersion = 30;
  await print("S1");
  expect(printouts).toEqual(["A S1"]);
  permissions.systemVersion = 31;
  await print("S2");
  await run(
    `INSERT INTO tr_printqueue SELECT 'other', ?, json_set(target, '$.station', 'st-1'), status, createdAt
     FROM tr_printqueue`,
    [toBase64(Buffer.from("S3"))],
  );
  for (let attempt = 0; attempt < 3; attempt += 1) await drainPrintQueue();
  expect(unitPermissions.asked).toHaveLength(1);
  await print("S4");
  expect(unitPermissions.asked).toHaveLength(2);
  await Promise.all(["A", "B"].map((address) => openCashDrawer({ transport: "bt", address })));
  expect(unitPermissions.asked).toHaveLength(3);
  // The user allows it in Android's settings.
  unitPermissions.refused = [];
  await drainPrintQueue();
  expect(printouts.sort()).toEqual(["A S1", "A S2", "A S4", "B S3"]);
});

test("a user who refuses a USB printer is only asked again after printing or unplugging it", async () => {
  const station = { id: "st-usb", name: "USB", role: "Kasir", conn: "Star", address: "483/570" };
  await setJSON("tamboru.printer.stations", [station]);
  let trouble = "USB_NO_PERMISSION";
  let questions = 0;
  // The user doesn't answer at first, which isn't a refusal.
  let answer = (): Promise<boolean> => Promise.reject(new Error("no answer"));
  unitPrinterModule.printUsb = async (_vendorId, _productId, data) => {
    if (trouble) throw new Error(trouble);
    printouts.push(`${/S\d/.exec(Buffer.from(fromBase64(data)).toString("latin1"))}`);
    return data.length;
  };
  unitPrinterModule.requestUsbPermission = () => {
    questions += 1;
    return answer();
  };
  const countQuestions = async (work: () => Promise<unknown>) => {
    questions = 0;
    await work();
    return questions;
  };

  expect(await countQuestions(() => print("S1"))).toBe(1);
  answer = async () => false;
  expect(await countQuestions(drainPrintQueue)).toBe(1);
  for (let attempt = 0; attempt < 6; attempt += 1) {
    expect(await countQuestions(drainPrintQueue)).toBe(0);
  }
  // One question, although both documents are tried.
  expect(await countQuestions(() => print("S2"))).toBe(1);
  const target = { transport: "usb", vendorId: 483, productId: 570 } as const;
  const test = () => sendTestPrint({ name: "USB" } as PrinterStation, target, Uint8Array.of(1));
  expect(await countQuestions(test)).toBe(1);
  // The drawer itself never asks about a USB printer.
  await openCashDrawer(target);
  expect(await countQuestions(drainPrintQueue)).toBe(0);

  trouble = "usb printer not found";
  expect(await countQuestions(drainPrintQueue)).toBe(0);
  trouble = "USB_NO_PERMISSION";
  expect(await countQuestions(drainPrintQueue)).toBe(1);
  expect(await countQuestions(drainPrintQueue)).toBe(0);

  // The user allows it when Android asks by itself.
  trouble = "";
  expect(await countQuestions(drainPrintQueue)).toBe(0);
  expect(printouts).toEqual(["S1", "S2"]);
});

test("documents older than a day are deleted, and the log says so once", async () => {
  off = ["A"];
  await print("S1");
  await print("S2");
  const yesterday = new Date(Date.now() - 25 * 3_600_000).toISOString();
  await run("UPDATE tr_printqueue SET createdAt = ?", [yesterday]);
  await clearAppLog();
  off = [];
  await print("S3");
  await drainPrintQueue();
  expect(printouts).toEqual(["A S3"]);
  const lines = (await loadAppLog()).map(({ message }) => message);
  expect(lines.filter((line) => line === `${tr("prn_outdated")}: 2`)).toHaveLength(1);
});

const NO_DETAILS = { station: "", name: "", kind: "raw", label: "", retries: 0 };

test.each([
  [null, {}],
  ["Dapur", { name: "Dapur" }],
  ["{", {}],
  [
    '{"kind":"queue-slip","retries":2.9,"name":5,"label":"A-1"}',
    { kind: "queue", retries: 2, label: "A-1" },
  ],
  ['{"target":{"transport":"usb"},"retries":"3"}', {}],
  ['{"retries":-1}', {}],
])("reads the details %j of an older app version", (stored, read) => {
  expect(readPrintJobDetails(stored)).toEqual({ ...NO_DETAILS, ...read });
});

test("reads documents of older app versions", () => {
  expect(decodeDocument(JSON.stringify({ bytesB64: "AQ==" }))).toEqual(Uint8Array.of(1));
  expect(decodeDocument("{}")).toHaveLength(0);
});
