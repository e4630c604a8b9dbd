import { listOutbox } from "../../backend/outbox/outbox";
import { exec, initDb, query } from "../../base/db/database";
import { getItem, removeItem, setItem, setJSON } from "../../base/store";
import { setTerminal } from "../../session/binding";
import { type PrinterStation, stationTarget, stationTargetOrAnyUsb } from "./station";
import { addStation, setAddressOfPrimaryStation, setPrimaryStation } from "./stationChanges";
import { deleteStationRow, loadStations, persistStation, saveStations } from "./stations";

const KEY = "tamboru.printer.stations";

const KASIR: PrinterStation = {
  id: "a",
  name: "Kasir",
  role: "Kasir",
  conn: "LAN",
  address: "10.0.0.9",
  cpl: 32,
  autocut: true,
  isDefault: true,
  connected: true,
  terminalCode: "K01",
  branchId: "7",
};
const CLOUD: PrinterStation = {
  id: "b",
  name: "Cloud",
  role: "Label",
  conn: "Star",
  address: "483/570",
  cpl: 48,
  autocut: false,
  isDefault: false,
  connected: true,
};

beforeEach(async () => {
  await initDb();
  await exec("DELETE FROM ms_station; DELETE FROM ms_setting; DELETE FROM tr_kvoprocessqueue");
  await removeItem(KEY);
  setTerminal({ terminalCode: "K01", branchId: "7", branchName: "Kemang" });
});

test("printers in the database replace the stored ones, but keep their terminal", async () => {
  await setJSON(KEY, [KASIR, CLOUD, { name: "without an id" }]);
  await exec(`INSERT INTO ms_station
    (id, stationName, printerName, printerPort, connection, printerType, charPerLine, flagDefault,
     flagAutocut, flagActive) VALUES
    ('a', 'Bar', 'x', '10.0.0.5:9101', 'LAN ', ' Kitchen', 48, 0, NULL, 1),
    ('c', '', 'Lbl', '00:11:22:33:44:55', 'lan', 'label', 40, 1, 0, 1),
    ('off', 'Off', '', '10.0.0.1', 'LAN', '', 32, 1, 1, 0),
    ('seeded', 'Dapur', '', ' ', NULL, NULL, 32, 1, 1, 1);
    INSERT INTO ms_setting (key1, key2, value1) VALUES
    ('printerBind', 'bindings', '{"a":{"terminalCode":"K09"},"b":{"terminalCode":"K02"}}')`);
  const label = { conn: "Bluetooth", address: "00:11:22:33:44:55", cpl: 32, connected: false };
  expect(await loadStations()).toEqual([
    { id: "c", name: "c", role: "Label", ...label, autocut: false, isDefault: true },
    {
      ...KASIR,
      name: "Bar",
      role: "Dapur",
      address: "10.0.0.5:9101",
      cpl: 48,
      isDefault: false,
      connected: false,
    },
    { ...CLOUD, terminalCode: "K02" },
  ]);
});

test("a station and its terminal are restored from the database if the list is lost", async () => {
  await persistStation({ ...KASIR, name: "Kasir 1" });
  await persistStation(KASIR);
  await saveStations([KASIR, CLOUD]);
  await removeItem(KEY);
  expect(await loadStations()).toEqual([{ ...KASIR, connected: false }]);
  await deleteStationRow("a");
  expect(await loadStations()).toEqual([]);
  expect(
    await query("SELECT tableName, orderID, op FROM tr_kvoprocessqueue ORDER BY rowid"),
  ).toEqual(
    ["update", "update", "delete"].map((op) => ({ tableName: "ms_station", orderID: "a", op })),
  );
  expect(listOutbox()).toEqual([]);
});

test("without a branch, stations are stored only in the list", async () => {
  jest.spyOn(console, "warn").mockImplementation(() => {});
  setTerminal({ terminalCode: "", branchId: "", branchName: "" });
  await persistStation(KASIR);
  await saveStations([KASIR]);
  expect([
    await query("SELECT 1 FROM ms_station"),
    await query("SELECT 1 FROM ms_setting"),
  ]).toEqual([[], []]);
  expect(await getItem(KEY)).toBe(JSON.stringify([KASIR]));
  await setItem(KEY, "{");
  expect(await loadStations()).toEqual([]);
});

test.each([
  ["LAN", "192.168.1.50", { transport: "lan", host: "192.168.1.50", port: 9100 }],
  ["LAN", " 192.168.1.50 :abc", { transport: "lan", host: "192.168.1.50", port: 9100 }],
  ["LAN", "192.168.1.50: 515:1", { transport: "lan", host: "192.168.1.50", port: 515 }],
  ["LAN", ":9100", null],
  ["Star", "no. 483 / 570", { transport: "usb", vendorId: 483, productId: 570 }],
  ["Star", "4b8/20e", { transport: "usb", vendorId: 8, productId: 20 }],
  ["Star", "usb", null],
  ["Bluetooth", " AA:BB ", { transport: "bt", address: "AA:BB" }],
  ["Bluetooth", "ble: AA:BB", { transport: "ble", address: "AA:BB" }],
  ["Bluetooth", "BLE:", null],
  ["Bluetooth", "", null],
] as const)("finds the printer of a %s station at %j", (conn, address, target) => {
  expect(stationTarget({ conn, address })).toEqual(target);
});

test("for receipts, a USB station without ids stands for the first USB printer", () => {
  expect(stationTargetOrAnyUsb({ conn: "Star", address: "usb" })).toEqual({
    transport: "usb",
    vendorId: 0,
    productId: 0,
  });
  expect(stationTargetOrAnyUsb({ conn: "LAN", address: "" })).toBeNull();
});

test("changes keep one primary station, unless there were several before", () => {
  const primary = (stations: PrinterStation[]) =>
    stations.filter(({ isDefault }) => isDefault).map(({ name }) => name);
  const connection = { role: "Kasir", conn: "LAN", address: "10.0.0.1" } as const;
  const one = addStation([], { name: " Kasir ", ...connection });
  const two = addStation(one, { name: "Dapur", ...connection });
  expect(primary(two)).toEqual(["Kasir"]);
  expect(primary(setPrimaryStation([KASIR, CLOUD], "b"))).toEqual(["Cloud"]);

  const usb = { conn: "Star", address: "1/2" } as const;
  const addresses = (stations: PrinterStation[]) =>
    setAddressOfPrimaryStation(stations, usb).map(({ address }) => address);
  expect(addresses([CLOUD, KASIR, { ...CLOUD, isDefault: true }])).toEqual([
    "483/570",
    "1/2",
    "1/2",
  ]);
  expect(setAddressOfPrimaryStation([CLOUD, CLOUD], usb)).toEqual([
    { ...CLOUD, ...usb, isDefault: true },
    CLOUD,
  ]);
});
