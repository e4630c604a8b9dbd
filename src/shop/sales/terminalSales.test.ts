import type { DemoBackend } from "../../../demo/backend";
import { connectDevice, signIn } from "../../../tests/unit/device";
import {
  burnTerminalVoucher,
  releaseTerminalVoucher,
  transitionTerminalTable,
} from "./terminalSales";

const TRANSITION = "POST api/v1/terminals/{id}/tables/{tableId}/transition";

let backend: DemoBackend;
beforeEach(async () => {
  backend = await connectDevice();
  signIn(backend);
});
afterEach(() => backend.close());

const readLastBody = () => backend.requests.at(-1)?.body;

test("guests are only seated at a table that is large enough", async () => {
  const seat = (partySize: number) =>
    transitionTerminalTable("11", 1, { status: "OCCUPIED", guestName: "Dewi", partySize });
  expect(await seat(2)).toMatchObject({
    data: { id: 1, tableNumber: "A1", status: "OCCUPIED", guestName: "Dewi", partySize: 2 },
  });
  expect(await seat(9)).toMatchObject({ status: 409, errorCode: "TABLE_CAPACITY_EXCEEDED" });
  expect(await transitionTerminalTable("11", 1, { status: "AVAILABLE" })).toMatchObject({
    data: { status: "AVAILABLE", guestName: null, partySize: null },
  });
});

test.each([
  [0, undefined],
  [55, 40],
  [-3, 1],
  [2.5, 3],
])("a party of %p is sent as %p", async (partySize, expected) => {
  backend.answerNext(TRANSITION, { body: { data: { status: "occupied" } } });
  const guestName = "D".repeat(130);
  expect(
    await transitionTerminalTable("11", 1, { status: "OCCUPIED", guestName, partySize }),
  ).toMatchObject({ data: { id: 0, status: "OCCUPIED", statusSince: null } });
  expect(readLastBody()).toEqual({
    status: "OCCUPIED",
    guestName: "D".repeat(120),
    ...(expected && { partySize: expected }),
  });
});

test("a voucher is used once under its key, and can be released", async () => {
  const voucher = { code: "LEMBAYUNG", orderClientId: "sale-1", idempotencyKey: "k1" };
  const burnt = { ok: true, data: { ok: true, redemptionId: "R1" }, fromDummy: false };
  backend.answerNext("POST api/v1/terminals/{id}/vouchers/burn", { drop: "after" });
  // Without a response, the result only says that the backend couldn't be reached.
  expect(await burnTerminalVoucher("11", voucher)).toEqual({
    ok: false,
    is: "silent",
    reason: "offline",
    status: 404,
    fromDummy: true,
  });
  expect(await burnTerminalVoucher("11", voucher)).toEqual(burnt);
  expect(backend.requests.at(-1)?.headers).toMatchObject({ "idempotency-key": "k1" });
  expect(
    await burnTerminalVoucher("11", { ...voucher, orderClientId: "c2", idempotencyKey: "k2" }),
  ).toMatchObject({
    status: 409,
    errorCode: "VOUCHER_USED_UP",
  });
  expect(await releaseTerminalVoucher("11", "k1")).toMatchObject({ data: { released: true } });
  expect(backend.requests.at(-1)?.headers).toMatchObject({ "idempotency-key": "k1" });
});
