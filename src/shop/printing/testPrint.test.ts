import { setLang } from "../../base/i18n/language";
import { unitPrinterModule } from "../../platform/printer.unit";
import { setTerminal } from "../../session/binding";
import { parseLanAddress, testLan } from "./lanTest";
import type { PrinterStation } from "./station";
import { buildTestDocument, createTestPreview, previewText, sendTestPrint } from "./testPrint";
import type { PrintTarget } from "./transport";

const KASIR: PrinterStation = {
  id: "a",
  name: "Kasir 1",
  role: "Kasir",
  conn: "LAN",
  address: "192.168.1.60:9100",
  cpl: 32,
  autocut: true,
  isDefault: true,
  connected: false,
};
const BLUETOOTH: PrintTarget = { transport: "bt", address: "AA" };

beforeEach(() => {
  setLang("id");
  setTerminal({ terminalCode: "K01", branchId: "7", branchName: " " });
});

test("the preview shows what is printed", () => {
  expect(previewText(KASIR).split("\n")).toEqual([
    "UJI CETAK - Kasir 1",
    "Kasir - LAN - 192.168.1.60:9100",
    "32 kolom - autocut",
    "-".repeat(32),
    "1x Nasi Goreng Kampung",
    "2x Es Teh Manis",
    "-".repeat(32),
    "Total Rp 64.050",
  ]);
  const label = { ...KASIR, role: "Label", address: "", autocut: false } as const;
  expect(previewText(label).split("\n").slice(1, 3)).toEqual([
    "Label - LAN",
    "32 kolom - tanpa autocut",
  ]);
  const bytes = Uint8Array.of(27, 64);
  const hintOf = (target: PrintTarget) =>
    createTestPreview(KASIR, target, bytes).text.split("\n")[8];
  expect(hintOf(BLUETOOTH)).toMatch(/^Cetak nyata butuh/);
  // A network printer doesn't need the Android module.
  expect(hintOf({ transport: "lan", host: "192.168.1.60" })).toBeUndefined();
});

test.each([
  ["Kasir", "TAMBORU\n"],
  ["Checker", "KASIR 1\n"],
  ["Label", "A-001\n"],
] as const)("the test of a %s station prints %j", (role, line) => {
  const document = Buffer.from(buildTestDocument({ ...KASIR, role })).toString("latin1");
  expect(document).toContain(line);
});

test("the message says whether the test print was sent", async () => {
  const bytes = Uint8Array.of(1, 2);
  const test = async () => (await sendTestPrint(KASIR, BLUETOOTH, bytes)).message;
  expect(await test()).toMatch(/^Pratinjau uji cetak Kasir 1 siap \(2 byte\)/);
  unitPrinterModule.printBt = () => Promise.reject(new Error("out of paper"));
  expect(await test()).toBe("Kirim ke Kasir 1 gagal: out of paper.");
  unitPrinterModule.printBt = async () => 3;
  expect(await test()).toBe("Uji cetak Kasir 1 terkirim (3 byte).");
});

test.each([
  ["192.168.1.50", " 515 ", 515],
  ["999.999.999.999", "9100", 9100],
  ["192.168.1", "9100", null],
  ["printer", "9100", null],
  ["192.168.1.50", "", null],
  ["192.168.1.50", "65536", null],
  ["192.168.1.50", "91a0", null],
])("reads the typed address %j with port %j", (host, port, read) => {
  expect(parseLanAddress({ host, port })).toEqual(
    read === null ? null : { transport: "lan", host, port: read },
  );
});

test("the test of a network printer that can't be reached says so", async () => {
  const { isReached, message } = await testLan({ transport: "lan", host: "127.0.0.1", port: 1 });
  expect([isReached, message]).toEqual([false, expect.stringMatching(/^Koneksi gagal: .*REFUSED/)]);
});
