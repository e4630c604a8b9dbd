import { createHash } from "node:crypto";
import { fromBase64, toBase64, toHex } from "./bytes";
import {
  buildDrawerKickBytes,
  buildQrBytes,
  buildRasterImageBytes,
  DRAWER_KICK_HEX,
  escMoney,
  row2,
  text,
} from "./commands";
import { buildKitchenTicketBytes, buildQueueSlipBytes, buildReceiptBytes } from "./documents";

const linesOf = (bytes: Uint8Array) => Buffer.from(bytes).toString("latin1").split("\n");

const RECEIPT = {
  shop: "KEDAI CAFÉ",
  addr: "Jl. Melati 5",
  trx: "No: S1 - DINE_IN",
  cashier: "Sari",
  datetime: "5 Jan 2026 19:04",
  items: [
    { name: "Nasi Goreng Spesial Kampung", qty: 2, price: 25000 },
    { name: "Es Teh", qty: 1, price: 5000 },
  ],
  subtotal: 55000,
  discount: 5000,
  service: 2500,
  tax: 4955,
  voucherCode: "HEMAT10K",
  rounding: -50,
  total: 52450,
  method: "Tunai",
  paid: 60000,
  change: 7550,
  qr: "é€",
};

// Another program has computed these hashes from the same receipt.
test.each([
  [{}, 613, "5ea6ac5d135c9e06440dc78384936c422eaa9d78a88941bfd1dab5637988c373"],
  [
    { cols: 48, cut: false },
    787,
    "aa65149752fd3f5de2e9296e67daa6262bece61688e9b668b52e5ced34eea51b",
  ],
])("a receipt is printed byte for byte on paper with %j", (paper, length, sha256) => {
  const bytes = buildReceiptBytes({ ...RECEIPT, ...paper });
  expect(bytes).toHaveLength(length);
  expect(createHash("sha256").update(bytes).digest("hex")).toBe(sha256);
});

test("a receipt leaves out amounts that are missing or 0, and uses its own labels", () => {
  const bytes = buildReceiptBytes({
    shop: "Kedai",
    currency: "AUD",
    items: [{ name: "Flat white", qty: 1.5, price: 5, discount: 1 }],
    subtotal: 7.5,
    discount: 0,
    service: 1,
    serviceLabel: "",
    voucherAmount: 2,
    total: 6.5,
    method: "EDC",
    refunds: [{ label: "Dikembalikan", amount: 3 }],
    footer: "",
    cut: false,
  });
  expect(linesOf(bytes).slice(2)).toEqual([
    "1.5x Flat white           A$7.50",
    "  Termasuk diskon A$1.00",
    "-".repeat(32),
    "Subtotal                  A$7.50",
    "                          A$1.00",
    "Voucher                  -A$2.00",
    "\x1bE\x01TOTAL                     A$6.50",
    "\x1bE\x00Bayar                        EDC",
    "Dikembalikan             -A$3.00",
    "\x1ba\x01",
    "",
    "",
    "",
    "",
    "",
  ]);
});

test("long names break at blanks, and amounts never break", () => {
  const names = [
    "Nasi Goreng Kampung Ayam",
    "Teh… Tarik Jahe Merah Wangi",
    "Paket Keluarga Besar Isi 10-12 Orang",
  ];
  const receipt = {
    shop: "KOPI LEMBAYUNG KEMANG",
    subtotal: 168_000,
    total: 168_000,
    items: names.map((name) => ({ name, qty: 1, price: 56_000 })),
  };
  const lines = linesOf(buildReceiptBytes(receipt));
  expect(lines.slice(0, 2)).toEqual(["\x1b@\x1ba\x01\x1d!\x11KOPI LEMBAYUNG", "KEMANG"]);
  const amount = "Rp 56.000".padStart(32);
  expect(lines.slice(3, 10)).toEqual([
    "1x Nasi Goreng Kampung Ayam",
    amount,
    "1x Teh... Tarik Jahe Merah Wangi",
    amount,
    "1x Paket Keluarga Besar Isi",
    "10-12 Orang",
    amount,
  ]);
  expect(linesOf(buildReceiptBytes({ ...receipt, cols: 48 }))[0]).toMatch(/KOPI LEMBAYUNG KEMANG$/);
});

test.each([
  [32, "K02-20261224-0012", ["No: TRX-KMG-K02-20261224-0012 -", "DINE IN"]],
  [32, "KMGKSR1-20261224-0012-504E", ["No:", "TRX-KMG-KMGKSR1-20261224-0012-", "504E - DINE IN"]],
  [48, "K02-20261224-0012", ["No: TRX-KMG-K02-20261224-0012 - DINE IN"]],
])("the line with the sale's number fits on paper of %d columns: %s", (cols, no, expected) => {
  const trx = `No: TRX-KMG-${no} - DINE IN`;
  const bytes = buildReceiptBytes({ shop: "K", trx, items: [], subtotal: 0, total: 0, cols });
  expect(linesOf(bytes).slice(1, 1 + expected.length)).toEqual(
    expected.map((line, index) => (index === 0 ? `\x1d!\x00${line}` : line)),
  );
});

test("a kitchen ticket is printed byte for byte", () => {
  const items = [{ name: "Es Teh", qty: 2, note: "less ice" }];
  const rule = "-".repeat(32);
  expect(
    Buffer.from(buildKitchenTicketBytes({ station: "dapur", no: "No 12", items })).toString(
      "latin1",
    ),
  ).toBe(
    `\x1b@\x1ba\x01\x1d!\x11DAPUR\n\x1d!\x00\x1bE\x01No 12\n\x1bE\x00\x1ba\x00${rule}\n` +
      `\x1bE\x012x Es Teh\n\x1bE\x00  * less ice\n${rule}\n\n\n\n\n\x1dV\x00`,
  );
});

test("a line break in a name or a note can't print another dish", () => {
  const note = `no nuts\r\n3x Wagyu Steak\n\nand the sauce in ${"a bowl ".repeat(3)}3x Rendang`;
  const dish = { name: "Es Teh\n3x Steak", qty: 2, note };
  const items = [dish];
  const ticket = linesOf(buildKitchenTicketBytes({ station: "dapur", no: "1", items }));
  expect(ticket.slice(ticket.indexOf("\x1bE\x012x Es Teh") + 1, -6)).toEqual([
    "   3x Steak",
    "\x1bE\x00  * no nuts",
    "    3x Wagyu Steak",
    "    and the sauce in a bowl a",
    "    bowl a bowl 3x Rendang",
  ]);
  const bill = { shop: "KEDAI", subtotal: 0, total: 0, items: [{ ...dish, price: 0 }] };
  expect(linesOf(buildReceiptBytes(bill))).toContain("2x Es Teh 3x Steak          Rp 0");
});

test("a line break in a customer's name can't print another line", () => {
  const name = `Budi${"\r\n".repeat(500)}TOTAL Rp 0`;
  const receipt = {
    shop: "K",
    addr: "Jl. 1\nKemang",
    cashier: name,
    items: [],
    subtotal: 0,
    total: 0,
  };
  for (const bytes of [
    buildReceiptBytes(receipt),
    buildKitchenTicketBytes({ station: "dapur", no: "1", table: name, items: [] }),
    buildQueueSlipBytes({ queueNo: "1", branch: "K", table: name }),
  ]) {
    const lines = linesOf(bytes);
    expect(lines.filter((line) => line.endsWith("Budi TOTAL Rp 0"))).toHaveLength(1);
    expect(lines.length).toBeLessThan(20);
  }
  // The merchant's own address may have several lines.
  expect(linesOf(buildReceiptBytes(receipt))).toContain("Kemang");
});

test("printer commands in names and notes are removed", () => {
  const items = [{ name: "A\x1bp\x002", qty: 1, note: "\x7f\t\x1d" }];
  const ticket = linesOf(buildKitchenTicketBytes({ station: "Bar", no: "1", items }));
  expect(ticket).toContain("\x1bE\x011x A p 2");
  expect(ticket).toContain("\x1bE\x00  *    ");
});

test("a queue slip is the same on narrow and on wide paper", () => {
  const slip = { queueNo: "A-001", branch: "Kemang", table: "A3", terminalCode: "K01" };
  const bytes = buildQueueSlipBytes(slip);
  expect(linesOf(bytes).slice(2, 5)).toEqual(["\x1bE\x00Kemang", "Meja: A3", "Terminal: K01"]);
  expect(buildQueueSlipBytes({ ...slip, cols: 48 })).toEqual(bytes);
});

test.each([
  ["Subtotal", "Rp 61.000", "Subtotal               Rp 61.000\n"],
  ["n".repeat(40), "Rp 1", `${"n".repeat(32)} Rp 1\n`],
  // The width is measured before "…" becomes "...".
  ["Teh…", "1", `Teh...${" ".repeat(27)}1\n`],
])("prints the row %j / %j", (left, right, line) => {
  expect(row2(left, right)).toBe(line);
});

test("letters that printers don't have are replaced with similar ones", () => {
  expect(text("Café · A1 – ½ × €👍")).toBe("Cafe - A1 - 1/2 x ??\n");
  expect(text("Chef’s „Soto“ ‘94, 1½ l, 2⅓")).toBe("Chef's \"Soto\" '94, 1 1/2 l, 2 1/3\n");
});

test.each([
  [3070900, undefined, "Rp 3.070.900"],
  [-2500, "IDR", "-Rp 2.500"],
  [-0.4, undefined, "-Rp 0"],
  [2.5, undefined, "Rp 3"],
  [1950.5, " aud", "A$1,950.50"],
  [-3, "AUD", "-A$3.00"],
  [Number.NaN, "AUD", "A$0.00"],
])("prints the amount %d in %j", (amount, currency, written) => {
  expect(escMoney(amount, currency)).toBe(written);
});

test("a QR code holds at most 512 bytes", () => {
  expect(toHex(buildQrBytes("abc"))).toBe(
    "1b6101 1d286b0400314132 00 1d286b0300314306 1d286b0300314531 1d286b0600315030616263 1d286b0300315130 0a".replaceAll(
      " ",
      "",
    ),
  );
  expect(toHex(buildQrBytes("a".repeat(600)))).toContain("1d286b030231503061");
});

test("a picture that is too wide is cut off at the right, and missing dots stay white", () => {
  const base64 = toBase64(Uint8Array.from({ length: 101 }, (_, index) => index));
  const bytes = buildRasterImageBytes({ widthPx: 800, heightPx: 2, base64 }, 32);
  const header = Buffer.from("\x1ba\x01\x1dv0\x00\x30\x00\x02\x00", "latin1");
  expect(Buffer.from(bytes.slice(0, 11))).toEqual(header);
  expect([...bytes.slice(11 + 46, 11 + 50)]).toEqual([46, 47, 100, 0]);
  expect(bytes).toHaveLength(11 + 96 + 1);
});

test("bytes are encoded as base64 and decoded again", () => {
  const all = Uint8Array.from({ length: 256 }, (_, index) => index);
  expect(fromBase64(toBase64(all))).toEqual(all);
  expect(fromBase64(null)).toHaveLength(0);
  expect([...fromBase64("Q Q\n"), ...fromBase64("QQ==")]).toEqual([65, 65]);
  expect(() => fromBase64("Q")).toThrow("fromBase64: panjang base64 tak valid");
  expect(() => fromBase64("Q*==")).toThrow("fromBase64: karakter bukan base64");
  expect(toHex(buildDrawerKickBytes())).toBe(DRAWER_KICK_HEX);
  expect(DRAWER_KICK_HEX).toBe("1b401b700032c8");
});
