import type { DemoBackend } from "../../../demo/backend";
import { connectDevice } from "../../../tests/unit/device";
import { exec, initDb } from "../../base/db/database";
import { setServerEnv } from "../../session/server";
import { validatePosVoucherPreview } from "./voucherPreview";
import {
  claimOnlineVoucher,
  externalVoucher,
  validateOnlineVoucher,
  validateVoucherCode,
} from "./voucherRoutes";

const VALIDATE = "POST posv1/qel-voucher/validate";

let backend: DemoBackend;
beforeAll(async () => {
  await initDb();
  await exec(`INSERT INTO ms_voucher (id, voucherCode, amount, quota, status)
              VALUES ('1', 'NGOPI25', 7000, 5, 'available')`);
});
beforeEach(async () => {
  backend = await connectDevice();
});
afterEach(() => backend.close());

test("the backend decides on a code, and without its answer the device does", async () => {
  expect(await validateVoucherCode("ngopi25", 60000.4)).toEqual({
    ok: true,
    amount: 15000,
    minSpend: 50000,
    fromDummy: false,
    kind: "",
    rate: 25,
    maxAmount: 20000,
  });
  expect(backend.requests.at(-1)?.body).toEqual({ code: "ngopi25", grandTotal: 60000 });
  expect(await validateVoucherCode("NGOPI25", 40000)).toMatchObject({ ok: false, minSpend: 50000 });
  const local = { ok: true, amount: 7000, fromDummy: false };
  backend.answerNext(VALIDATE, { drop: "before" });
  expect(await validateVoucherCode("ngopi25", 40000)).toMatchObject(local);
  setServerEnv("prod");
  expect(await validateVoucherCode("ngopi25", 40000)).toMatchObject(local);
});

test("a check waits at most 8 seconds for the backend", async () => {
  jest.useFakeTimers({ doNotFake: ["setImmediate", "nextTick", "queueMicrotask"] });
  const preview = "POST api/merchant/orders/pos/validate-voucher-preview";
  backend.answerNext(VALIDATE, { status: 200, delayMs: 60_000 });
  backend.answerNext(preview, { status: 200, delayMs: 60_000 });
  const checks = Promise.all([
    validateVoucherCode("ngopi25", 40000),
    validatePosVoucherPreview("ngopi25", 40000, [{ menuId: 1, subtotal: 40000 }]),
  ]);
  while (backend.requests.length < 2) await new Promise(setImmediate);
  jest.advanceTimersByTime(8000);
  jest.useRealTimers();
  expect(await checks).toMatchObject([
    { ok: true, amount: 7000 },
    { ok: false, offline: true, status: 0 },
  ]);
});

test.each([
  [{ valid: true, amount: 5000, rate: 150 }, "X", { ok: true, rate: 100 }],
  [
    { valid: true, amount: "4999.5", kind: "Potongan ONGKIR" },
    "X",
    { amount: 5000, kind: "Ongkir" },
  ],
  [{ valid: true, amount: 5000, promoType: " Member " }, "X", { kind: "Member" }],
  [{ valid: true, amount: 5000 }, "gratisongkir", { kind: "Ongkir" }],
  [{ valid: 1, amount: 5000 }, "X", { ok: false }],
  [{ valid: true, amount: 0, rate: 0, maxAmount: -1 }, "X", { ok: false }],
])("the answer %j is read correctly", async (data, code, expected) => {
  backend.answerNext(VALIDATE, { body: { data } });
  const check = await validateVoucherCode(code, 60000);
  expect(check).toMatchObject(expected);
  expect("rate" in check).toBe("rate" in expected);
  expect(check).not.toHaveProperty("maxAmount");
});

test("an online voucher is claimed once, even if the first answer is lost", async () => {
  const code = "VON-7K2M";
  expect(await validateOnlineVoucher(code, 49999)).toMatchObject({ ok: false, minSpend: 50000 });
  expect(await validateOnlineVoucher(code, 50000)).toMatchObject({ ok: true, amount: 15000 });
  backend.answerNext("POST qel_api/voucher/claim-online-voucher-pos-payment", { drop: "after" });
  expect(await claimOnlineVoucher(code, "TRX-1")).toMatchObject({ fromDummy: true });
  expect(await claimOnlineVoucher(code, "TRX-1")).toEqual({
    ok: true,
    amount: 15000,
    fromDummy: false,
  });
  expect(await claimOnlineVoucher(code, "TRX-2")).toEqual({
    ok: false,
    amount: 0,
    fromDummy: false,
  });
});

test("a partner's voucher can be used, released and used again", async () => {
  const code = "MITRA-3F8Q";
  const callPartner = async (op: "validate" | "burn" | "unburn") =>
    (await externalVoucher(op, code)).ok;
  expect(await callPartner("validate")).toBe(true);
  expect(await callPartner("burn")).toBe(true);
  expect(await callPartner("burn")).toBe(false);
  expect(await callPartner("unburn")).toBe(true);
  expect(await callPartner("burn")).toBe(true);
  setServerEnv("prod");
  await expect(externalVoucher("burn", code)).rejects.toThrow();
});
