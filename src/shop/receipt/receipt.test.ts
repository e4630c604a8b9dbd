import { exec, initDb, queryFirst } from "../../base/db/database";
import { saveMerchantSetting } from "../../base/db/merchantSettings";
import { setLang } from "../../base/i18n/language";
import { setJSON } from "../../base/store";
import { unitPrinterModule } from "../../platform/printer.unit";
import { setTerminal } from "../../session/binding";
import { saveSession } from "../../session/session";
import type { ReceiptParams } from "../orders/params";
import { SERVICE_LEGACY, type ServiceConfig } from "../sales/billSettings";
import type { CartLine } from "../sales/cartLine";
import { chargeRows } from "./charges";
import { printSaleReceipt } from "./printSaleReceipt";
import { makeReceipt } from "./receipt";
import { getReceiptPrefs, RECEIPT_PREFS_DEFAULT } from "./receiptPrefs";
import { toPrintData } from "./receiptPrintData";
import { toReceiptMessage } from "./toReceiptMessage";

const AT = new Date("2026-12-23T07:32:00Z");
const service = { ...SERVICE_LEGACY, fromServer: true };

const createReceipt = (params: ReceiptParams, prefs = {}) =>
  makeReceipt(params, { ...RECEIPT_PREFS_DEFAULT, ...prefs }, AT);
const createPrintData = (params: ReceiptParams, prefs = {}) =>
  toPrintData(createReceipt(params, prefs), service);

const LATTE: CartLine = {
  id: "m1",
  name: "Latte",
  basePrice: 27_500,
  qty: 2,
  modifiers: [{ name: "Extra shot", price: 3_000 }],
  discount: 1_500,
};
const BILL: ReceiptParams = {
  no: "S1",
  clientId: "c-1",
  mode: "DINE IN",
  table: "A3",
  items: [LATTE, { id: "m2", name: "Roti", basePrice: 18_900, qty: 1 }],
  discount: 9_340,
  voucherCode: "HEMAT10",
  service: 3_528,
  tax: 6_992,
  tip: 7_840,
  rounding: 12,
  total: 81_940,
  method: "Tunai",
  cash: 90_000,
  change: 8_060,
};

beforeAll(async () => {
  setLang("id");
  await initDb();
  setTerminal({ terminalCode: "K01", branchId: "7", branchName: "Kemang" });
  saveSession({ userId: "2", username: "bima", name: "Bima Prasetyo" });
});

test("the amounts on a receipt add up to what the guest has paid", () => {
  const receipt = createReceipt(BILL);
  expect(receipt.lines.map(({ amount }) => amount)).toEqual([59_500, 18_900]);
  expect(receipt.subtotal).toBe(78_400);
  expect(chargeRows(receipt, service)).toEqual([
    { label: "Diskon", amount: "-Rp 7.840" },
    { label: "Service 5% (excl)", amount: "Rp 3.528" },
    { label: "Tip", amount: "+Rp 7.840" },
    { label: "Pajak", amount: "Rp 6.992" },
    { label: "Voucher", amount: "HEMAT10" },
    { label: "Pembulatan", amount: "Rp 12" },
  ]);
  const { discount = 0, service: serviceTotal = 0, tip = 0, rounding = 0 } = createPrintData(BILL);
  expect(78_400 - discount + serviceTotal + tip + rounding).toBe(81_940);
  const plain = (BILL.items ?? []).map((line) => ({ ...line, discount: undefined }));
  expect(createPrintData({ ...BILL, items: plain }).discount).toBe(9_340);
});

test("the receipt of an old sale doesn't name a service rate that was set later", () => {
  const labels = (config: Partial<ServiceConfig>) => {
    const now = { ...service, ...config };
    return [
      chargeRows(createReceipt(BILL), now)[1]?.label,
      toPrintData(createReceipt(BILL), now).serviceLabel,
    ];
  };
  expect(labels({ rate: 10 })).toEqual(["Service", "Service"]);
  expect(labels({ enabled: false })).toEqual(["Service", "Service"]);
  expect(labels({ type: "FIXED", fixed: 3_528 })).toEqual(["Service (tetap)", "Service (tetap)"]);
});

test("a printed receipt and a message have the same content", () => {
  expect(createPrintData(BILL)).toMatchObject({
    shop: "KEMANG",
    trx: "No: S1 - DINE IN",
    cashier: "Bima Prasetyo · A3",
    datetime: "23 Des 2026 14:32",
    currency: "IDR",
    paid: 90_000,
    change: 8_060,
    qr: '{"client_id":"c-1","salesNum":"S1","total":81940}',
  });
  expect(toReceiptMessage(createReceipt(BILL), service).split("\n")).toEqual([
    "Kemang - Struk S1 - DINE IN",
    "23 Des 2026 14:32",
    "2x Latte - Rp 59.500",
    " + Extra shot Rp 6.000",
    " Termasuk diskon Rp 1.500",
    "1x Roti - Rp 18.900",
    "Subtotal: Rp 78.400",
    "Diskon: -Rp 7.840",
    "Service 5% (excl): Rp 3.528",
    "Tip: +Rp 7.840",
    "Pajak: Rp 6.992",
    "Voucher: HEMAT10",
    "Pembulatan: Rp 12",
    "TOTAL: Rp 81.940",
    "Tunai: Rp 81.940",
    "Tunai Diterima: Rp 90.000",
    "Kembali: Rp 8.060",
  ]);
});

test.each([
  [3, 10_000, 5_000, 34_000],
  [0.5, 30_000, 0, 16_500],
])(
  "%d pieces of a dish cost the same on the printed receipt as on the bill",
  (qty, basePrice, discount, amount) => {
    const modifiers = [{ name: "Keju", price: 3_000 }];
    const items = [{ id: "m", name: "Toast", qty, basePrice, discount, modifiers }];
    const [item] = createPrintData({ items }).items;
    expect((item?.price ?? 0) * qty).toBeCloseTo(amount, 6);
  },
);

test("a bill that was paid by several methods lists each of them", () => {
  const paidWith = [
    { method: "cash", amount: 50_000 },
    { method: "deposit", amount: 31_940 },
  ];
  const bill = { ...BILL, method: "Deposit Member", paidWith };
  const payments = [
    { method: "Tunai", amount: 50_000 },
    { method: "Deposit Member", amount: 31_940 },
  ];
  expect(createPrintData(bill)).toMatchObject({ total: 81_940, payments });
  expect(toReceiptMessage(createReceipt(bill), service)).toMatch(
    /Tunai: Rp.50\.000\nDeposit Member: Rp.31\.940/,
  );
  expect(createPrintData(BILL)).not.toHaveProperty("payments");

  const share = createReceipt({
    ...bill,
    total: 100_000,
    paidWith: [{ method: "Debit BCA", amount: 20_000 }, ...paidWith.slice(1)],
    splitPaid: { amount: 30_000, method: "debit" },
  });
  expect(toReceiptMessage(share, service)).toMatch(
    /Debit BCA: Rp.20\.000\nDeposit Member: Rp.31\.940\nDibayar \(Kartu Debit\): Rp.30\.000\nSisa: Rp.18\.060/,
  );
  expect(toPrintData(share, service)).toMatchObject({ payments: [{}, {}, {}], rest: 18_060 });
});

test("a printed receipt is in Indonesian, whatever the language of the screen is", () => {
  setLang("en");
  const refunds = [{ method: "Tunai", amount: 18_900 }];
  const receipt = createReceipt({ ...BILL, refunds });
  const message = toReceiptMessage(receipt, service);
  expect(message).toContain("\nCash: ");
  expect(message).toContain("\nRefunded · Cash: ");
  const printData = toPrintData(receipt, SERVICE_LEGACY);
  setLang("id");
  expect(printData).toMatchObject({
    method: "Tunai",
    refunds: [{ label: "Dikembalikan · Tunai" }],
  });
  expect(printData.serviceLabel).toBe("Service 5% (excl) (estimasi)");
});

test("without dishes, the subtotal is calculated from the total", () => {
  const bill = { total: 90_700, discount: 8_000, service: 4_317, rounding: 38 };
  expect(createPrintData(bill).subtotal).toBe(94_345);
  expect(
    createReceipt({ items: [LATTE], discount: 1_500, ongkir: 9_000, ongkirCut: 4_000 }).total,
  ).toBe(64_500);
});

test("voided dishes have negative amounts, on the screen and on the printed receipt", () => {
  const voidLines = [{ name: "Cappuccino", qty: 2, price: 16_000 }];
  const slip = { no: "S1", total: 32_000, voidLines, reason: "Salah pesan" };
  expect(createReceipt(slip)).toMatchObject({ subtotal: -32_000, total: -32_000 });
  expect(createPrintData(slip)).toMatchObject({
    trx: "No: S1 - VOID",
    subtotal: -32_000,
    total: -32_000,
    items: [{ name: "Cappuccino", qty: 2, price: -16_000 }],
  });
  const cash = { method: "Tunai", amount: -32_000 };
  const lostVoucher = { method: "Voucher HEMAT", amount: -4_000, isKept: true as const };
  expect(createReceipt({ ...slip, paidWith: [cash, lostVoucher] }).rest).toBe(0);
});

test("a receipt has no rows for missing values", () => {
  const unpaid = { ...BILL, no: undefined, method: undefined, unpaid: true };
  expect(createPrintData(unpaid)).toMatchObject({
    unpaid: true,
    trx: "No:  - DINE IN",
    method: "",
  });
  const names = Object.keys(
    createPrintData({ items: [LATTE], discount: 1_500, mode: "QEL Order" }),
  );
  expect(names).not.toContain("discount");
  expect(names).not.toContain("footer");
  expect(names).not.toContain("qr");
  expect(createReceipt({ cashier: "", customer: "Ani", table: undefined }).cashier).toBe("Ani");
  // This sale comes from another till or from an earlier version of the app.
  expect(createReceipt({ cashier: "", customer: "Ani\n\nTOTAL Rp 0" }).cashier).toBe(
    "Ani TOTAL Rp 0",
  );
  expect(createReceipt({ mode: "QEL Order" }).shownMode).toBe("Tamboru Order");
  expect(createReceipt({ ...BILL, voided: true }).qr).toBe("");
  expect(createReceipt({ splitPaid: { amount: 0, method: "QRIS" } }).shares).toEqual([]);
});

test("the merchant's receipt settings are used, and the defaults for missing ones", async () => {
  expect(await getReceiptPrefs()).toEqual(RECEIPT_PREFS_DEFAULT);
  await saveMerchantSetting("Receipt", "ShowTax", " 0 ");
  await saveMerchantSetting("Receipt", "ShowQris", "no");
  await saveMerchantSetting("Receipt", "FooterText", "Sampai jumpa ");
  const prefs = await getReceiptPrefs();
  expect(prefs).toEqual({ ...RECEIPT_PREFS_DEFAULT, showTax: false, footerText: "Sampai jumpa " });
  const printData = createPrintData(BILL, prefs);
  expect([printData.footer, printData.tax, printData.total]).toEqual([
    "Sampai jumpa ",
    undefined,
    81_940,
  ]);
  expect(createPrintData(BILL, { ...prefs, showFooter: false })).not.toHaveProperty("footer");
});

test("a sale is marked as printed, and the drawer opens, only after something was printed", async () => {
  const drawer = jest.fn(async () => true);
  unitPrinterModule.openDrawer = drawer;
  await exec(
    `INSERT INTO tr_saleshead (salesNum, client_id, syncDate) VALUES ('S1', 'c-1', 'known')`,
  );
  await setJSON("tamboru.printer.stations", [
    { id: "a", name: "Kasir", role: "Kasir", conn: "Bluetooth", address: "AA", cpl: 32 },
  ]);
  const sale = () => queryFirst("SELECT printedCount, syncDate FROM tr_saleshead");

  unitPrinterModule.printBt = () => Promise.reject(new Error("off"));
  expect(await printSaleReceipt(createReceipt(BILL), service)).toMatchObject({
    ok: false,
    queued: true,
  });
  expect(await sale()).toEqual({ printedCount: 0, syncDate: "known" });
  unitPrinterModule.printBt = async () => 500;
  await printSaleReceipt(createReceipt({ ...BILL, method: "QRIS", change: 0 }), service);
  await new Promise(setImmediate);
  expect(drawer).not.toHaveBeenCalled();
  await printSaleReceipt(createReceipt(BILL), service);
  await new Promise(setImmediate);
  expect(drawer).toHaveBeenCalledTimes(1);
  expect(await sale()).toEqual({ printedCount: 1, syncDate: "known" });
});
