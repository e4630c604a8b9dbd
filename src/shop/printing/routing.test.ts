import { type AppAlert, dismissAppAlert, subscribeAppAlert } from "../../base/alerts";
import { exec, initDb, queryFirst } from "../../base/db/database";
import { setLang } from "../../base/i18n/language";
import { removeItem, setItem, setJSON } from "../../base/store";
import { unitPrinterModule } from "../../platform/printer.unit";
import { setTerminal } from "../../session/binding";
import { fromBase64 } from "./bytes";
import { pendingPrintCount } from "./printQueue";
import { openDefaultDrawer, printForTag, variantForTag } from "./routing";
import type { PrinterStation } from "./station";
import { defaultStation, kitchenStation, resolveDrainTarget } from "./stationChoice";

const RECEIPT = { shop: "KEDAI", trx: "No: S1", items: [], subtotal: 0, total: 0 };
const TICKET = { station: "Dapur", no: "T1", items: [{ name: "Es Teh", qty: 1 }] };

/** What each printer has printed, by its address. */
let printed: { address: string; text: string }[];
let alerts: AppAlert[];
subscribeAppAlert((alert) => {
  if (!alert) return;
  alerts.push(alert);
  queueMicrotask(dismissAppAlert);
});

const station = (name: string, changes: Partial<PrinterStation> = {}): PrinterStation => ({
  id: `st-${name}`,
  name,
  role: "Dapur",
  conn: "Bluetooth",
  address: name,
  cpl: 32,
  autocut: true,
  isDefault: false,
  connected: false,
  ...changes,
});

const thisTerminal = { terminalCode: " k01", branchId: "7" };
const setStations = (...stations: PrinterStation[]) =>
  setJSON("tamboru.printer.stations", stations);

beforeEach(async () => {
  setLang("id");
  printed = [];
  alerts = [];
  await initDb();
  await exec("DELETE FROM tr_printqueue");
  await removeItem("tamboru.settings.autocut");
  await setStations();
  setTerminal({ terminalCode: "K01", branchId: "7", branchName: "Kemang" });
  unitPrinterModule.printBt = async (address, data) => {
    printed.push({ address, text: Buffer.from(fromBase64(data)).toString("latin1") });
    return data.length;
  };
});
afterEach(() => jest.restoreAllMocks());

test.each<[string, PrinterStation[]]>([
  ["B", [station("A", thisTerminal), station("B", { ...thisTerminal, isDefault: true })]],
  ["B", [station("A", { isDefault: true, connected: true }), station("B", thisTerminal)]],
  ["B", [station("A"), station("B", { role: "Kasir" })]],
  // This terminal's own station has no address, so the next one is used.
  ["B", [station("B"), station("A", { ...thisTerminal, isDefault: true, address: "" })]],
  [
    "",
    [station("A", { terminalCode: "K02" }), station("B", { terminalCode: "K01", branchId: "8" })],
  ],
  ["A", [station("A", { terminalCode: "K01" })]],
])("receipts are printed by station %j", async (name, stations) => {
  await setStations(...stations);
  expect((await defaultStation())?.name ?? "").toBe(name);
});

test.each([
  ["bar", "Kitchen"],
  ["Checker Bar", "Check"],
  ["st-till", "Till"],
  ["kasir", ""],
  // This station has no address. No other station is used instead.
  ["label", ""],
])("tickets for %j are printed by %j", async (key, name) => {
  await setStations(
    station("Foreign", { terminalCode: "K09" }),
    station("Till", { role: "Kasir", id: "ST-Till" }),
    station("Check", { role: "Checker" }),
    station("Kitchen"),
    station("Label", { role: "Label", address: "", ...thisTerminal }),
    station("Label 2", { role: "Label" }),
  );
  expect((await kitchenStation(key))?.name ?? "").toBe(name);
});

test("a queued kitchen ticket is never printed by the cashier's printer", async () => {
  await setStations(station("Kasir", { role: "Kasir" }), station("Check", { role: "Checker" }));
  const found = async (kind: string) => (await resolveDrainTarget({ name: "kasir", kind }))?.name;
  expect([await found("receipt"), await found("kitchen")]).toEqual(["Kasir", "Check"]);
});

test("without a printer a receipt is queued, and is printed before the next one", async () => {
  const result = await printForTag({ receipt: RECEIPT });
  expect(result).toMatchObject({ ok: false, reason: "no-printer", queued: true });
  expect(alerts).toMatchObject([
    { title: "Cetak Struk", message: expect.stringMatching(/^Belum/) },
  ]);
  await setStations(station("Kasir", { cpl: 48 }));
  expect(await printForTag({ receipt: { ...RECEIPT, trx: "No: S2" } })).toMatchObject({
    ok: true,
    printer: "Kasir",
  });
  expect(printed.map(({ text }) => /No: S\d/.exec(text)?.[0])).toEqual(["No: S1", "No: S2"]);
});

test.each([
  [true, {}, {}, true, 32],
  [false, {}, {}, false, 32],
  [true, { cpl: 48, autocut: false }, {}, false, 48],
  [false, { cpl: 48, autocut: false }, { cols: 32, cut: true }, true, 32],
  // A station that an older app version has stored.
  [false, { autocut: undefined }, {}, false, 32],
] as [boolean, object, object, boolean, number][])(
  "with the device's cut setting %j, prints a receipt on station %j with the paper settings %j",
  async (isOn, ofStation, ofReceipt, isCut, width) => {
    await setItem("tamboru.settings.autocut", String(isOn));
    await setStations(station("Kasir", ofStation));
    await printForTag({ receipt: { ...RECEIPT, ...ofReceipt } });
    const text = printed[0]?.text ?? "";
    expect([text.endsWith("\x1dV\x00"), text.includes(`\n${"-".repeat(width)}\n`)]).toEqual([
      isCut,
      true,
    ]);
  },
);

test("the alert says that a document is queued only if it is", async () => {
  await setStations(station("Kasir $&"));
  unitPrinterModule.printBt = () => Promise.reject(new Error("out of paper"));
  expect(await printForTag({ receipt: RECEIPT })).toMatchObject({
    reason: "send-failed",
    detail: "out of paper",
    queued: true,
  });
  await exec("ALTER TABLE tr_printqueue RENAME TO away");
  const result = await printForTag({ receipt: RECEIPT });
  await exec("ALTER TABLE away RENAME TO tr_printqueue");
  expect(result).toEqual({ ok: false, reason: "send-failed", detail: "out of paper" });
  expect(alerts.map(({ message }) => message)).toEqual([
    "Kirim ke Kasir $& gagal: out of paper. Pekerjaan disimpan di antrean cetak.",
    "Kirim ke Kasir $& gagal: out of paper.",
  ]);
});

test("an app without the printer module shows a preview and queues the document", async () => {
  await setStations(station("Kasir"));
  unitPrinterModule.printBt = undefined;
  expect(await printForTag({ ticket: TICKET })).toMatchObject({
    reason: "need-dev-client",
    queued: true,
  });
  expect(alerts[0]?.message).toMatch(/^Tiket \d+ byte siap. Kirim nyata ke Kasir butuh/);
  expect(await queryFirst("SELECT target ->> 'label' AS label FROM tr_printqueue")).toEqual({
    label: "T1",
  });
});

test.each([
  ["dapur", "DAPUR"],
  ["kasir", "KEDAI"],
  ["view_queue", "DAPUR"],
])("a %s terminal prints %s", async (tag, heading) => {
  await setStations(station("A"));
  await printForTag({ tag, receipt: RECEIPT, ticket: TICKET });
  expect(printed).toHaveLength(1);
  expect(printed[0]?.text).toContain(heading);
});

test("guests' displays don't print receipts, and don't queue them either", async () => {
  const result = await printForTag({ tag: "view_pelanggan", receipt: RECEIPT });
  expect(result).toMatchObject({ reason: "send-failed" });
  expect(alerts).toMatchObject([{ title: "Akses ditolak" }]);
  expect(await pendingPrintCount()).toBe(0);
  expect(["DISPLAY", "kasir"].map(variantForTag)).toEqual(["kitchen", "receipt"]);
});

test("the drawer of the receipt printer is opened", async () => {
  unitPrinterModule.openDrawer = async (target) => JSON.parse(target).address === "Kasir";
  expect(await openDefaultDrawer()).toBe(false);
  await setStations(station("A"), station("Kasir", { isDefault: true }));
  expect(await openDefaultDrawer()).toBe(true);
});
