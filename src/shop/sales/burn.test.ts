import type { DemoBackend, ScriptedAnswer } from "../../../demo/backend";
import { connectTill, signIn } from "../../../tests/unit/device";
import { openShop } from "../../../tests/unit/shop";
import { waitUntil } from "../../../tests/unit/stoppedTime";
import { isBeingSentDirectly } from "../../backend/outbox/directSends";
import { enqueueSync, isUnsent, listOutbox } from "../../backend/outbox/outbox";
import { listStoredEntries } from "../../backend/outbox/storedEntries";
import { exec, query } from "../../base/db/database";
import { setServerEnv } from "../../session/server";
import { pushAll } from "../../sync/push/push";
import { moveSaleItems } from "../moves/moveSaleItems";
import { persistVoidDb } from "../voids/voidSale";
import { burnVoucherAtTerminal, releaseVoucherAtTerminal } from "./burn";
import { saveSale } from "./saleWriter";

const BURN = "POST api/v1/terminals/{id}/vouchers/burn";
const notPosted = { posted: false, redemptionId: "", duplicate: false };

let backend: DemoBackend;
beforeEach(async () => {
  await openShop();
  jest.useRealTimers();
  backend = await connectTill();
});
afterEach(() => backend.close());

const quotaOf = (wanted: string) =>
  backend.merchant.floor.vouchers.find(({ code }) => code === wanted)?.quota;
const listBurnRequests = () =>
  backend.requests.filter(({ path }) => path.endsWith("vouchers/burn"));

test("of two simultaneous sales only one gets the last voucher, and the voucher is synced after that", async () => {
  await exec(`INSERT INTO ms_voucher (id, voucherCode, amount, quota, status) VALUES
    ('9', 'LEMBAYUNG', 10000, 1, 'available')`);
  const sell = (clientId: string) =>
    saveSale({
      method: "cash",
      grandTotal: 5000,
      clientId,
      discountTotal: 10000,
      voucherCode: "lembayung",
    });
  await Promise.all([sell("c1"), sell("c2")]);
  expect(await query("SELECT voucherCode, voucherAmount FROM tr_saleshead")).toEqual([
    { voucherCode: "lembayung", voucherAmount: 10000 },
    { voucherCode: "lembayung", voucherAmount: 0 },
  ]);
  expect(await query("SELECT status, voucherAmount FROM tr_salesvoucherusage")).toEqual([
    { status: "burn", voucherAmount: 10000 },
    { status: "rejected", voucherAmount: 0 },
  ]);

  const readVoucher = async () => (await query("SELECT * FROM ms_voucher WHERE id = '9'"))[0];
  expect(await readVoucher()).toMatchObject({ quota: 0, status: "used" });
  let isSynced = false;
  await waitUntil(() => {
    void readVoucher().then((voucher) => {
      isSynced = voucher?.syncDate !== null;
    });
    return isSynced;
  });
  expect(listBurnRequests().map(({ body }) => body)).toMatchObject([
    { code: "LEMBAYUNG", orderClientId: "c1" },
  ]);
});

test.each([
  ["that has used it", false, 19],
  ["that has used it, but was voided before the backend had the report", true, 20],
])(
  "a voucher that couldn't be reported at once is counted correctly after the next push: a sale %s",
  async (_, isVoid, left) => {
    await exec(`INSERT INTO ms_voucher (id, voucherCode, amount, quota, status) VALUES
    ('9', 'TEMAN15', 15000, 20, 'available')`);
    const endOutage = backend.answerAlways("*", { status: 503 });
    const voucher = { method: "pluxee", amount: 15_000, voucherCode: "teman15" };
    await saveSale({ method: "pluxee", grandTotal: 15_000, clientId: "c1", payments: [voucher] });
    const [use] = listOutbox();
    await waitUntil(() => use !== undefined && !isBeingSentDirectly(use.id));
    if (isVoid) await releaseVoucherAtTerminal({ code: "TEMAN15", orderClientId: "c1" });
    endOutage();
    await pushAll();
    await pushAll();
    expect(quotaOf("TEMAN15")).toBe(left);
    expect(listOutbox().filter(isUnsent)).toEqual([]);
    // Only `saveAndQueueSale` queues the sale itself, and this test uses `saveSale`.
    expect((await listStoredEntries()).map(({ id }) => id)).toEqual(["order-c1"]);
    // A voucher that the backend has counted can be released.
    signIn(backend);
    await releaseVoucherAtTerminal({ code: "TEMAN15", orderClientId: "c1" });
    expect(quotaOf("TEMAN15")).toBe(20);
  },
);

test.each([
  ["has counted", false],
  ["hasn't counted yet", true],
])(
  "a void releases a voucher that the backend %s, even if the dishes were moved twice before",
  async (_, isOffline) => {
    await exec(`INSERT INTO ms_voucher (id, voucherCode, amount, quota, status) VALUES
    ('9', 'TEMAN15', 15000, 20, 'available')`);
    if (isOffline) backend.answerAlways("*", { status: 503 });
    const coffee = { id: "m1", name: "Kopi", basePrice: 40_000, qty: 1 };
    const share = { method: "pluxee", amount: 15_000, voucherCode: "teman15" };
    const sale = { items: [coffee], grandTotal: 40_000, clientId: "c1", tableNo: "A1" };
    let { salesNum } = await saveSale({ ...sale, method: "pluxee", payments: [share] });
    await waitUntil(
      () =>
        listBurnRequests().length > 0 && !listOutbox().some(({ id }) => isBeingSentDirectly(id)),
    );
    expect(quotaOf("TEMAN15")).toBe(isOffline ? 20 : 19);

    for (const toTableNo of ["B1", "B2"]) {
      const lines = await query<{ id: string }>("SELECT id FROM tr_salesmenu");
      const moves = lines.map(({ id }) => ({ id, qty: 1 }));
      salesNum = (await moveSaleItems({ fromSalesNum: salesNum, toTableNo, moves })).toSalesNum;
    }
    await persistVoidDb(salesNum, "Salah input");
    const isUseQueued = () => listOutbox().some(({ payload }) => payload.op === "voucher-use");
    await waitUntil(() => quotaOf("TEMAN15") === 20 && !isUseQueued());
  },
);

test("a repeated request uses a voucher once, and the voucher can be released", async () => {
  const voucher = { code: " Lembayung", orderClientId: "c1" };
  backend.answerNext(BURN, { drop: "after" });
  expect(await burnVoucherAtTerminal(voucher)).toEqual(notPosted);
  expect(await burnVoucherAtTerminal(voucher)).toMatchObject({ posted: true });
  expect(quotaOf("LEMBAYUNG")).toBe(0);
  expect(await releaseVoucherAtTerminal({ ...voucher, code: "OTHER" })).toEqual({
    posted: false,
    released: false,
  });
  expect(await releaseVoucherAtTerminal(voucher)).toEqual({ posted: true, released: true });
  expect(quotaOf("LEMBAYUNG")).toBe(1);
});

test.each<ScriptedAnswer>([{ status: 403 }, { body: { success: false } }])(
  "a release that is refused with %j isn't sent again",
  async (answer) => {
    const voucher = { code: "LEMBAYUNG", orderClientId: "c1" };
    await burnVoucherAtTerminal(voucher);
    enqueueSync("other", { kind: "voucher-release", salesNum: "S-1", ...voucher });
    backend.answerNext("POST api/v1/terminals/{id}/vouchers/release", answer);
    await pushAll();
    expect(listOutbox().filter(isUnsent)).toEqual([]);
  },
);

test("without a backend, no request is sent", async () => {
  setServerEnv("prod");
  expect(await burnVoucherAtTerminal({ code: "A", orderClientId: "c3" })).toEqual(notPosted);
  expect(backend.requests).toEqual([]);
});
