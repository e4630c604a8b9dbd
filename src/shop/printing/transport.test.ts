import dns from "node:dns";
import { once } from "node:events";
import { connect, createServer, type Server, type Socket } from "node:net";
import { buffer } from "node:stream/consumers";
import { permissions, unitPermissions, unitPrinterModule } from "../../platform/printer.unit";
import { toHex } from "./bytes";
import { buildDrawerKickBytes } from "./commands";
import { listBlePrinters, listUsbDevices, setWsForeground } from "./nativePrinter";
import {
  clearLoopbackJournal,
  getLoopbackJournal,
  LOOPBACK_TARGET,
  openCashDrawer,
  type PrintTarget,
  printBytes,
} from "./transport";

const servers: Server[] = [];

async function startPrinter(onConnection: (socket: Socket) => void): Promise<number> {
  const server = createServer({ allowHalfOpen: true }, onConnection);
  servers.push(server);
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  return (server.address() as { port: number }).port;
}

const bt = (address: string): PrintTarget => ({ transport: "bt", address });
const lan = (port: number, host = "127.0.0.1"): PrintTarget => ({ transport: "lan", host, port });

afterEach(() => {
  for (const server of servers.splice(0)) server.close();
  for (const name of Object.keys(unitPrinterModule))
    Reflect.deleteProperty(unitPrinterModule, name);
  Object.assign(unitPermissions, { refused: [], asked: [] });
  jest.useRealTimers();
  jest.restoreAllMocks();
});

test("a network printer gets all bytes unchanged, and then the connection is closed", async () => {
  const all = Uint8Array.from({ length: 256 }, (_, index) => index);
  const received: Promise<Buffer>[] = [];
  const port = await startPrinter((socket) => {
    received.push(buffer(socket).finally(() => socket.end()));
  });
  expect(await printBytes(lan(port), all)).toEqual({ ok: true, bytes: 256 });
  expect(new Uint8Array((await received[0]) ?? [])).toEqual(all);
});

test.each([
  [1, "ECONNREFUSED"],
  [99_999, "Port"],
])("printing fails if no printer can be reached at port %d", async (port, reason) => {
  expect(await printBytes(lan(port), Uint8Array.of(1))).toEqual({
    ok: false,
    reason: "connect-failed",
    detail: expect.stringContaining(reason),
  });
});

test("a document isn't printed after its timeout", async () => {
  let connections = 0;
  const port = await startPrinter(() => {
    connections += 1;
  });
  jest.useFakeTimers({ doNotFake: ["nextTick", "queueMicrotask", "setImmediate"] });
  let answer = () => {};
  // The printer's name is resolved only after the timeout of 15 seconds.
  jest.spyOn(dns, "lookup").mockImplementation(((...args: unknown[]) => {
    const [, , found] = args as [string, object, (error: null, address: object[]) => void];
    answer = () => found(null, [{ address: "127.0.0.1", family: 4 }]);
  }) as typeof dns.lookup);
  const sending = printBytes(lan(port, "printer.slow"), Uint8Array.of(1));
  await jest.advanceTimersByTimeAsync(15_000);
  answer();
  expect(await sending).toEqual({ ok: false, reason: "connect-failed", detail: "tcp timeout" });
  for (let turn = 0; turn < 20; turn += 1) await new Promise(setImmediate);
  expect(connections).toBe(0);
});

/** A printer that refuses a second connection at the same time. */
async function startSinglePrinter() {
  const log: string[] = [];
  let isBusy = false;
  const port = await startPrinter(async (socket) => {
    if (isBusy) {
      log.push("refused");
      socket.destroy();
      return;
    }
    isBusy = true;
    const document: Buffer[] = [];
    socket.on("data", (piece) => document.push(piece));
    await once(socket, "end");
    await new Promise((resolve) => setTimeout(resolve, 20));
    isBusy = false;
    log.push(Buffer.concat(document).toString("hex"));
    socket.end();
  });
  return { port, log };
}

test("a printer gets one document at a time, while other printers print, too", async () => {
  const { port, log } = await startSinglePrinter();
  const pulse = buildDrawerKickBytes();
  unitPrinterModule.printBt = async () => 0;
  unitPrinterModule.openDrawer = async (target) => {
    const socket = connect(JSON.parse(target));
    socket.end(pulse);
    await once(socket.resume(), "close");
    return true;
  };
  const other = await startSinglePrinter();
  const documents = [1, 2, 3].map((byte) => printBytes(lan(port), Uint8Array.of(byte)));
  const drawer = openCashDrawer(lan(port));
  await printBytes(lan(other.port), Uint8Array.of(9));
  expect(log.length).toBeLessThan(2);
  expect(await drawer).toBe(true);
  expect(await Promise.all(documents)).toEqual(Array(3).fill({ ok: true, bytes: 1 }));
  expect(log).toEqual(["01", "02", "03", toHex(pulse)]);
});

const DOCUMENT = Uint8Array.of(81);

test.each<[string, PrintTarget, object]>([
  ["without the module", { transport: "bt", address: "" }, { reason: "need-dev-client" }],
  ["without the module", { transport: "lan", host: "" }, { reason: "need-dev-client" }],
])("%s nothing can be sent to %j", async (_when, target, failure) => {
  expect(await printBytes(target, DOCUMENT)).toEqual({ ok: false, ...failure });
});

test("the module gets the document as base64, if the printer has an address", async () => {
  const sent: unknown[] = [];
  unitPrinterModule.printBt = async (...call) => sent.push(call);
  unitPrinterModule.printBle = async () => {
    throw new Error("");
  };
  expect(await printBytes({ transport: "bt", address: "AA" }, DOCUMENT)).toMatchObject({
    bytes: 1,
  });
  expect(sent).toEqual([["AA", "UQ=="]]);
  expect(await printBytes({ transport: "ble", address: "AA" }, DOCUMENT)).toEqual({
    ok: false,
    reason: "send-failed",
    detail: "kirim gagal",
  });
  const targets: PrintTarget[] = [
    { transport: "bt", address: "" },
    { transport: "lan", host: "" },
    { transport: "usb" },
  ];
  for (const target of targets) {
    const detail = "transport tak didukung modul";
    expect(await printBytes(target, DOCUMENT)).toEqual({
      ok: false,
      reason: "send-failed",
      detail,
    });
  }
});

const usb = (vendorId: number, productId: number): PrintTarget => {
  return { transport: "usb", vendorId, productId };
};

test.each<[string, PrintTarget, PrintTarget, number]>([
  ["one Bluetooth printer whose address is typed in two ways", bt("aa:01"), bt("AA:01"), 1],
  ["two USB printers", usb(1, 1), usb(2, 2), 2],
  ["a USB printer without ids, which may be the same as another", usb(1, 1), usb(0, 0), 1],
])("each printer prints one document at a time: %s", async (_what, first, second, lines) => {
  let [open, most] = [0, 0];
  const print = async () => {
    open += 1;
    most = Math.max(most, open);
    await new Promise((resolve) => setTimeout(resolve, 10));
    open -= 1;
    return 1;
  };
  Object.assign(unitPrinterModule, { printBt: print, printUsb: print });
  await Promise.all([first, second].map((target) => printBytes(target, DOCUMENT)));
  expect(most).toBe(lines);
});

test.each([
  [
    "is printed after the user has allowed access",
    "USB_NO_PERMISSION",
    true,
    2,
    { ok: true, bytes: 1 },
  ],
  [
    "fails if the user refuses access",
    "USB_NO_PERMISSION",
    false,
    1,
    { detail: "USB_NO_PERMISSION" },
  ],
  [
    "fails without a question if access isn't the reason",
    "out of paper",
    true,
    1,
    { detail: "out of paper" },
  ],
])("a document for a USB printer %s", async (_what, trouble, isGranted, attempts, result) => {
  let tried = 0;
  Object.assign(unitPrinterModule, {
    printBt: async () => 0,
    printUsb: async () => {
      tried += 1;
      if (tried === 1) throw new Error(trouble);
      return 1;
    },
    requestUsbPermission: async () => isGranted,
  });
  expect(await printBytes({ transport: "usb" }, DOCUMENT)).toMatchObject(result);
  expect(tried).toBe(attempts);
});

test.each([
  [30, [], ["ACCESS_FINE_LOCATION"], 1],
  [33, [], ["BLUETOOTH_SCAN", "BLUETOOTH_CONNECT"], 1],
  [33, ["BLUETOOTH_SCAN"], ["BLUETOOTH_SCAN"], 0],
])(
  "on Android %d, with %j refused, a scan asks for %j",
  async (version, refused, requestedPermissions, found) => {
    permissions.systemVersion = version;
    Object.assign(unitPermissions, { refused });
    const scanBlePrinters = async () => [{ name: "RPP02N", mac: "AA" }];
    Object.assign(unitPrinterModule, { printBt: async () => 0, scanBlePrinters });
    expect(await listBlePrinters()).toHaveLength(found);
    expect(unitPermissions.asked).toEqual(requestedPermissions);
  },
);

test("a Bluetooth printer isn't held up for ever by a lost answer about its permission", async () => {
  permissions.systemVersion = 33;
  Object.assign(unitPrinterModule, { printBt: async () => 1 });
  jest.useFakeTimers();
  jest.spyOn(permissions, "request").mockReturnValueOnce(new Promise(() => {}));
  const documents = [printBytes(bt("A"), DOCUMENT), printBytes(bt("B"), DOCUMENT)];
  await jest.advanceTimersByTimeAsync(60_000);
  expect((await Promise.all(documents)).map(({ ok }) => ok)).toEqual([false, true]);
});

test("a user who refuses Bluetooth after more than a minute isn't asked again by a retry", async () => {
  permissions.systemVersion = 33;
  Object.assign(unitPrinterModule, { printBt: async () => 1 });
  jest.useFakeTimers();
  const request = jest
    .spyOn(permissions, "request")
    .mockReturnValueOnce(new Promise((resolve) => setTimeout(resolve, 70_000, false)));
  unitPermissions.refused = ["BLUETOOTH_CONNECT"];
  const document = printBytes(bt("A"), DOCUMENT);
  await jest.advanceTimersByTimeAsync(70_000);
  expect(await document).toMatchObject({ detail: "timeout" });
  expect(await printBytes(bt("A"), DOCUMENT)).toMatchObject({ ok: false });
  expect(request).toHaveBeenCalledTimes(1);
});

test("returns an empty result if the module lacks a function or fails", async () => {
  expect(await setWsForeground(true)).toBe(false);
  Object.assign(unitPrinterModule, {
    printBt: async () => 0,
    listUsbDevices: () => Promise.reject(new Error("gone")),
    startWsService: async () => "started",
  });
  expect(await listUsbDevices()).toEqual([]);
  expect(await openCashDrawer({ transport: "usb" })).toBe(false);
  expect([await setWsForeground(true), await setWsForeground(false)]).toEqual(["started", false]);
});

test("the journal keeps the last 20 documents", async () => {
  for (let byte = 0; byte < 21; byte += 1) {
    await printBytes(LOOPBACK_TARGET, Uint8Array.of(byte));
  }
  getLoopbackJournal()[0]?.bytes.push(1);
  expect(getLoopbackJournal().map(({ bytes }) => bytes)).toEqual(
    Array.from({ length: 20 }, (_, index) => [index + 1]),
  );
  clearLoopbackJournal();
  expect(getLoopbackJournal()).toEqual([]);
});
