import type { DemoBackend } from "../../../demo/backend";
import { bindDevice, connectDevice, signIn } from "../../../tests/unit/device";
import { allowTimeForRequests } from "../../../tests/unit/stoppedTime";
import { keepOnlyItems, listOutbox, queueStoredEntries } from "../../backend/outbox/outbox";
import { exec, initDb, query } from "../../base/db/database";
import { setLang } from "../../base/i18n/language";
import { readRecord } from "../../base/reading";
import { pullMaster } from "../../sync/pull/pullMaster";
import { pushAll } from "../../sync/push/push";
import { createEmptyBill } from "../orders/bill";
import { toNewOrder } from "../orders/billParams";
import { createOpenBillStore, type OpenBillStore } from "../orders/createOpenBillStore";
import { storeBill } from "../orders/storeBill";
import { saveSale } from "../sales/saleWriter";
import { claimVoucher, releasePartnerVoucher } from "./voucherClaims";
import { fetchVouchers, loadVouchersFromSqlite, withClaimedVouchers } from "./voucherList";
import { persistVoucherOp, releaseVouchersOfLostOrders } from "./voucherOperations";
import { validateVoucherCode } from "./voucherRoutes";
import { searchVoucher } from "./voucherSearch";

const CLAIM = "POST qel_api/voucher/claim-online-voucher-pos-payment";
const EXT_BURN = "POST qel_api/external-voucher/burn";
const BURN = "POST posv1/qel-voucher/burn";
const teman = { id: "TEMAN15", kode: "TEMAN15" };

let backend: DemoBackend;
beforeEach(async () => {
  setLang("id");
  backend = await connectDevice();
  signIn(backend);
  keepOnlyItems([]);
  await initDb();
  await exec("DELETE FROM ms_voucher; DELETE FROM tr_kvoprocessqueue");
});
afterEach(() => backend.close());

const quotaOf = (kode: string) =>
  backend.merchant.floor.vouchers.find(({ code }) => code === kode)?.quota;
const listRequests = (path: string) =>
  backend.requests.filter((request) => request.path.includes(path));
const searchCode = async (kode: string) => {
  const { result } = await searchVoucher(kode, [], true);
  if (!result) throw new Error(`${kode} was not found.`);
  return result;
};

test("an online voucher is used once and gets onto the bill, even if its first claim got no answer", async () => {
  const result = await searchCode("von-7k2m ");
  expect(result).toMatchObject({ source: "online", amount: 15_000, minSpend: 50_000 });
  backend.answerNext(CLAIM, { drop: "after" });
  const lost = await claimVoucher(result);
  expect(lost.voucher).toBeUndefined();
  expect(lost.news.text).toMatch(/^Penerbit voucher belum menjawab/);
  const { voucher } = await claimVoucher(result);
  expect(voucher).toEqual({
    code: "VON-7K2M",
    amount: 15_000,
    kind: "Diskon (Rp)",
    minSpend: 50_000,
  });
  expect(quotaOf("VON-7K2M")).toBe(0);
  expect(await query("SELECT id, quota, status FROM ms_voucher")).toEqual([
    { id: "VON-VON-7K2M", quota: 1, status: "available" },
  ]);
  // If the bill isn't paid, the guest can still use the voucher.
  const stored = await loadVouchersFromSqlite("id");
  const list = withClaimedVouchers((await fetchVouchers("id")) ?? [], stored);
  expect(list.map(({ kode }) => kode)).toEqual(expect.arrayContaining(["VON-7K2M", "TEMAN15"]));
});

test("the backend's vouchers may have numbers as ids", async () => {
  const items = [{ voucherId: 301, code: "HEMAT20", amount: 20000 }];
  backend.answerNext("GET main/get-voucher", { body: { data: { items } } });
  expect(await fetchVouchers("id")).toMatchObject([{ id: "301", kode: "HEMAT20" }]);
});

test.each([
  ["VON-7K2M", CLAIM],
  ["MITRA-3F8Q", EXT_BURN],
] as const)(
  "%s is found again by its code after a claim without an answer",
  async (kode, route) => {
    backend.answerNext(route, { drop: "after" });
    await claimVoucher(await searchCode(kode));
    expect(quotaOf(kode)).toBe(0);
    // Looking up a code doesn't use the voucher.
    await searchCode(kode);
    const { voucher } = await claimVoucher(await searchCode(kode));
    expect(voucher).toMatchObject({ code: kode });
    // The voucher is on that bill now, and nobody else can use it.
    await exec("DELETE FROM ms_voucher");
    expect((await searchVoucher(kode, [], true)).result).toBeUndefined();
  },
);

test("a code that the backend refuses can't be used, even if the device has stored it", async () => {
  await exec(`INSERT INTO ms_voucher (id, voucherCode, amount, quota, status)
    VALUES ('9', 'HABIS', 5000, 1, 'available')`);
  const route = "POST posv1/qel-voucher/validate";
  backend.answerNext(route, { body: { success: false, message: "Sudah dipakai" } });
  expect(await validateVoucherCode("HABIS", 80_000)).toMatchObject({ ok: false });
  backend.answerNext(route, { drop: "before" });
  expect(await validateVoucherCode("HABIS", 80_000)).toMatchObject({ ok: true });
});

test("a code that is already stored on the device isn't claimed", async () => {
  const result = await searchCode("VON-7K2M");
  await exec("INSERT INTO ms_voucher (id, voucherCode) VALUES ('9', 'von-7k2m')");
  const { news, voucher } = await claimVoucher(result);
  expect(voucher).toBeUndefined();
  expect(news.text).toBe("Kode sudah ada di daftar lokal, pakai jalur lokal.");
  expect(quotaOf("VON-7K2M")).toBe(1);
});

test("only a partner's voucher that may be used up is marked for release", async () => {
  const result = await searchCode("MITRA-3F8Q");
  backend.answerNext(EXT_BURN, { drop: "after" });
  expect(await claimVoucher(result)).toMatchObject({ mayBeUsed: true });
  expect(quotaOf("MITRA-3F8Q")).toBe(0);
  expect((await releasePartnerVoucher(result))?.tone).toBe("green");
  expect(quotaOf("MITRA-3F8Q")).toBe(1);
  // Another till has claimed the voucher before.
  await claimVoucher({ ...result, salesNum: "other" });
  await exec("DELETE FROM ms_voucher");
  expect(await claimVoucher(result)).not.toHaveProperty("mayBeUsed");
});

test("a use without an answer is sent again under the same key, and its release after that", async () => {
  backend.answerNext(BURN, { drop: "after" });
  await persistVoucherOp("burn", teman);
  expect(quotaOf("TEMAN15")).toBe(19);
  await persistVoucherOp("unlock", teman);
  expect(listRequests("unlock")).toHaveLength(0);
  expect(listOutbox().map(({ payload }) => payload)).toMatchObject([
    { kind: "voucher-burn", id: "TEMAN15", kode: "TEMAN15" },
    { kind: "voucher-unlock" },
  ]);
  await pushAll();
  expect(listRequests("qel-voucher").map(({ path }) => path.split("/").at(-1))).toEqual([
    "burn",
    "burn",
    "unlock",
  ]);
  expect(quotaOf("TEMAN15")).toBeGreaterThanOrEqual(19);
});

const temanBill = {
  ...createEmptyBill({ modes: ["DINE IN"] }),
  voucher: { code: "TEMAN15", amount: 15_000 },
};

test.each<[string, (order: OpenBillStore) => void, number]>([
  [
    "the voucher is taken off the order",
    ({ change }) => change((bill) => ({ ...bill, voucher: null })),
    20,
  ],
  [
    "another voucher replaces it",
    ({ change }) => change((bill) => ({ ...bill, voucher: { code: "NGOPI25", amount: 1 } })),
    20,
  ],
  ["another order replaces its order", ({ load }) => load({ ...temanBill, voucher: null }), 20],
  ["the order is closed without a dish", ({ close }) => close(), 20],
  [
    "the order moves to another table",
    ({ change }) => change((bill) => ({ ...bill, table: "A3" })),
    19,
  ],
])(
  "a voucher that was used up for an order is released unless the order keeps it: %s",
  async (_, act, left) => {
    await persistVoucherOp("burn", teman);
    const order = createOpenBillStore(temanBill);
    act(order);
    await allowTimeForRequests();
    expect(quotaOf("TEMAN15")).toBe(left);
    // The voucher was released once. Using the same code again doesn't release it a second time.
    order.change((bill) => ({ ...bill, voucher: { code: "TEMAN15", amount: 15_000 } }));
    order.change((bill) => ({ ...bill, voucher: null }));
    await allowTimeForRequests();
    expect(listRequests("unlock")).toHaveLength(1);
  },
);

describe("a voucher that an earlier run of the app used up for an order", () => {
  const burn = async (kode: string) => {
    await persistVoucherOp("burn", { id: kode, kode });
    expect(quotaOf(kode)).toBe(kode === "TEMAN15" ? 19 : 0);
  };
  /** Simulates a restart: the new run of the app doesn't know the uses of the former one. */
  const restartApp = async () => {
    await exec("UPDATE tr_salesvoucherusage SET id = 'former ' || id WHERE status = 'early'");
    await releaseVouchersOfLostOrders();
  };
  beforeEach(() =>
    exec("DELETE FROM tr_salesvoucherusage; DELETE FROM tr_draftorder; DELETE FROM tr_saleshead"),
  );

  test("is released once, unless an order still has it", async () => {
    await burn("TEMAN15");
    await burn("ULTAH50");
    await storeBill(toNewOrder({ ...temanBill, salesNum: "N1" }));
    // Uses from this run of the app aren't released: the order may be on the cashier screen.
    await releaseVouchersOfLostOrders();
    expect([quotaOf("TEMAN15"), quotaOf("ULTAH50")]).toEqual([19, 0]);
    await restartApp();
    await restartApp();
    expect([quotaOf("TEMAN15"), quotaOf("ULTAH50")]).toEqual([19, 1]);
    expect(listRequests("unlock")).toHaveLength(1);
    await exec("DELETE FROM tr_draftorder");
    await restartApp();
    expect(quotaOf("TEMAN15")).toBe(20);
  });

  test.each([
    [
      "an open sale will use",
      "INSERT INTO tr_saleshead (salesNum, voucherCode) VALUES ('1', 'ultah50')",
    ],
    [
      "a sale may have used",
      "INSERT INTO tr_salesvoucherusage (id, salesNum, voucherCode, status) VALUES ('1', '1', 'ultah50', 'burn')",
    ],
  ])("isn't released if %s it", async (_, sql) => {
    await burn("ULTAH50");
    await exec(sql);
    await restartApp();
    expect(quotaOf("ULTAH50")).toBe(0);
  });

  test("is released even if the app ends again before the backend has the request", async () => {
    await burn("ULTAH50");
    backend.answerNext("POST posv1/qel-voucher/unlock", { drop: "before" });
    await restartApp();
    // Simulates an app that ended before it could store the outbox.
    keepOnlyItems([]);
    await restartApp();
    await queueStoredEntries();
    await pushAll();
    expect(quotaOf("ULTAH50")).toBe(1);
    expect(await query("SELECT id FROM tr_kvoprocessqueue WHERE status = 'titip'")).toEqual([]);
  });
});

test("a sale replaces the queued use of its voucher", async () => {
  bindDevice(backend);
  signIn(backend);
  const end = backend.answerAlways("*", { status: 503 });
  await persistVoucherOp("lock", teman);
  await persistVoucherOp("burn", teman);
  end();
  await saveSale({
    method: "cash",
    grandTotal: 10_000,
    discountTotal: 15_000,
    voucherCode: "TEMAN15",
    clientId: "c9",
  });
  await pushAll();
  await pushAll();
  const voucher = backend.merchant.floor.vouchers.find(({ code }) => code === "TEMAN15");
  expect(voucher).toMatchObject({ quota: 19, isLocked: false });
  expect(listRequests("qel-voucher/burn")).toEqual([]);
});

test("the last use of a voucher counts for its bill, even after a pull", async () => {
  bindDevice(backend);
  signIn(backend);
  await exec("DELETE FROM tr_saleshead; DELETE FROM tr_salesvoucherusage");
  const code = "ULTAH50";
  const sell = () =>
    saveSale({ method: "cash", grandTotal: 10_000, discountTotal: 50_000, voucherCode: code });
  await persistVoucherOp("burn", { id: code, kode: code });
  await pullMaster(["voucher"]);
  expect(await query(`SELECT quota FROM ms_voucher WHERE voucherCode = '${code}'`)).toEqual([
    { quota: 0 },
  ]);
  await sell();
  // The voucher wasn't used up for this sale.
  await sell();
  // The guest of this sale has returned the voucher.
  await persistVoucherOp("burn", { id: code, kode: code });
  await persistVoucherOp("unlock", { id: code, kode: code });
  await sell();
  expect(await query("SELECT voucherAmount FROM tr_saleshead ORDER BY rowid")).toEqual([
    { voucherAmount: 50_000 },
    { voucherAmount: 0 },
    { voucherAmount: 0 },
  ]);
  expect(await query("SELECT status FROM tr_salesvoucherusage ORDER BY rowid")).toEqual([
    { status: "burn" },
    { status: "rejected" },
    { status: "rejected" },
  ]);
});

test("checking a voucher doesn't mark it as changed", async () => {
  await exec(`INSERT INTO ms_voucher (id, voucherCode, amount, quota, syncDate)
              VALUES ('TEMAN15', 'TEMAN15', 15000, 20, '2026-01-01')`);
  const end = backend.answerAlways("*", { status: 503 });
  const found = await searchVoucher("teman15", await loadVouchersFromSqlite("id"), false);
  expect(found.news.text).toBe("Kode TEMAN15 valid, TEMAN15 (lokal). Kunci sebelum dipakai.");
  await new Promise((resolve) => setTimeout(resolve, 100));
  end();
  expect(listOutbox()).toMatchObject([{ payload: { kind: "voucher-validate" } }]);
  expect(await query("SELECT syncDate FROM ms_voucher")).toEqual([{ syncDate: "2026-01-01" }]);
  expect(readRecord(listRequests("validate")[0]?.body)).toMatchObject({
    code: "TEMAN15",
    grandTotal: 0,
  });
});

test.each([
  ["ab", "Masukkan minimal 3 karakter kode voucher."],
  ["MAAF20", "Kode MAAF20 sudah terpakai."],
  ["buka10", "Kode BUKA10 sudah kadaluarsa."],
  ["NGOPI25", "Kode NGOPI25 valid - Rp 20.000. Min. belanja Rp 50.000. Kunci sebelum dipakai."],
  ["NOBODY", "Kode NOBODY tidak valid / tidak dikenal."],
])("the message for the code %s is: %s", async (typed, text) => {
  const list = (await fetchVouchers("id")) ?? [];
  expect((await searchVoucher(typed, list, true)).news.text).toBe(text);
});
