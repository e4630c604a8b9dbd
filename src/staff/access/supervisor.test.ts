import type { DemoBackend, ScriptedAnswer } from "../../../demo/backend";
import { bindDevice, connectDevice } from "../../../tests/unit/device";
import { exec, initDb } from "../../base/db/database";
import { setLang } from "../../base/i18n/language";
import { unitStore } from "../../platform/keyValue.unit";
import { setServerEnv } from "../../session/server";
import { adoptTerminalBinding } from "../../session/terminal";
import { clearPinChangeRequired, markPinChangeRequired } from "../pins/pinChangeRequired";
import { savePinHash } from "../pins/pinRecords";
import { attemptsLeft, makeApprovalAndResetFailures } from "./approval";
import { approveByPin, authorizeSupervisor, verifyLocalEscalation } from "./supervisor";
import { authorizeSupervisorV1, isDecimalOrderId } from "./terminalApproval";

let backend: DemoBackend;

beforeAll(async () => {
  setLang("en");
  await initDb();
  await exec(`INSERT INTO ms_posuser (id, role) VALUES ('u-admin', 'owner'), ('budi', 'staff')`);
  await exec(`INSERT INTO ms_posuseraccess (userId, accessKey) VALUES ('Merchant Owner', '*')`);
  await Promise.all([savePinHash("u-admin", "909090"), savePinHash("budi", "482913")]);
});
beforeEach(async () => {
  backend = await connectDevice();
  makeApprovalAndResetFailures();
});
afterEach(() => backend.close());

const request = {
  terminalId: "7",
  supervisorUserId: 12,
  supervisorPin: "48-29 13",
  action: "ORDER_VOID",
  refId: " TRX-1 ",
  reason: " salah input ",
};
const approveRoute = "POST api/v1/terminals/{id}/supervisor-approve";
const countFailures = () => 5 - attemptsLeft();

test.each<[string, ScriptedAnswer, object, number]>([
  [
    'a wrong PIN, even with the status for "locked"',
    { status: 423, body: { error: "SUPERVISOR_PIN_INVALID" } },
    { code: "invalid", message: "Enter the 6-digit supervisor PIN." },
    1,
  ],
  [
    "too many requests",
    { status: 429, body: {} },
    { code: "locked", message: "Temporarily locked, try again in 60s." },
    5,
  ],
  [
    "a lock after wrong PINs",
    { status: 423, body: {} },
    { code: "locked", message: "Temporarily locked, try again in 60s." },
    5,
  ],
  [
    "a bad field",
    { status: 400, body: { error: "VALIDATION_ERROR", message: "reason too long" } },
    { code: "invalid", message: "reason too long" },
    0,
  ],
  [
    "a wrong PIN whose error code is inside the data",
    { status: 401, body: { success: false, data: { error: "SUPERVISOR_PIN_INVALID" } } },
    { code: "invalid", message: "Enter the 6-digit supervisor PIN." },
    1,
  ],
  [
    "a refusal with its reason inside the data",
    { status: 403, body: { data: { error: "NOT_ALLOWED", message: "Bukan supervisor" } } },
    { code: "denied", message: "Bukan supervisor" },
    1,
  ],
  [
    "a refusal",
    { status: 403, body: {} },
    { code: "denied", message: "Authorization denied by server (4 attempts left)." },
    1,
  ],
  [
    "an approval without an id",
    { body: { success: true, data: { approvalId: " " } } },
    { code: "denied", message: "Authorization denied by server (4 attempts left)." },
    1,
  ],
  [
    "an approval",
    { body: { success: true, data: { approvalId: "A-1" } } },
    { code: "ok", message: "Approved by supervisor.", userId: "12", approvalId: "A-1" },
    0,
  ],
  ...(
    [
      ["no answer", { drop: "before" }],
      ["a backend in trouble", { status: 503, body: { success: false } }],
      ["a backend that is too slow", { status: 408, body: {} }],
      ["a session that has expired", { status: 401, body: { error: "TOKEN_EXPIRED" } }],
      ["a backend without the route", { status: 404, body: { success: false } }],
    ] as const
  ).map(([what, answer]): [string, ScriptedAnswer, object, number] => [
    what,
    answer,
    { code: "offline", message: "Offline, sensitive action denied for safety." },
    0,
  ]),
])(
  "the result of the backend's answer to an approval: %s",
  async (_what, answer, result, failures) => {
    backend.answerNext(approveRoute, answer);
    expect(await authorizeSupervisorV1(request)).toEqual({
      ok: "approvalId" in result,
      ...result,
    });
    expect(countFailures()).toBe(failures);
    expect(backend.requests.map(({ path, body }) => ({ path, body }))).toEqual([
      {
        path: "api/v1/terminals/7/supervisor-approve",
        body: {
          supervisorUserId: 12,
          supervisorPin: "482913",
          action: "ORDER_VOID",
          refId: "TRX-1",
          reason: "salah input",
        },
      },
    ]);
  },
);

test.each([
  [{ terminalId: " " }, "Bind this device to a terminal first to continue.", 0],
  [{ supervisorUserId: 1.5 }, "Complete the supervisor ID, action", 0],
  [{ reason: "x".repeat(501) }, "Complete the supervisor ID, action", 0],
  [{ action: "COMPLIMENT_SETTLE", refId: "0123" }, "RefId is required for COMPLIMENT_SETTLE", 0],
  [{ supervisorPin: "123" }, "Enter the 6-digit supervisor PIN.", 1],
])("a request with this field isn't sent to the backend: %j", async (fields, message, failures) => {
  const result = await authorizeSupervisorV1({ ...request, ...fields });
  expect(result.message).toContain(message);
  expect(countFailures()).toBe(failures);
  expect(backend.requests).toEqual([]);
});

test.each([
  ["123", true],
  [" 9223372036854775807 ", true],
  ["12345678901234567890", false],
  ["", false],
])("whether %j is an order id", (id, expected) => expect(isDecimalOrderId(id)).toBe(expected));

test("the older route counts a refusal as a failure, and an approval resets the count", async () => {
  const approve = "POST auth/supervisor-approve";
  backend.answerNext(approve, { body: { data: { approved: "true" } } });
  expect((await authorizeSupervisor("1234")).code).toBe("denied");
  for (const silence of [
    { drop: "before" },
    { status: 503, body: {} },
    { status: 408, body: {} },
    { status: 401, body: { error: "TOKEN_EXPIRED" } },
    { status: 404, body: {} },
  ]) {
    backend.answerNext(approve, silence as ScriptedAnswer);
    expect((await authorizeSupervisor("1234")).code).toBe("offline");
  }
  expect(countFailures()).toBe(1);
  backend.answerNext(approve, { body: { success: true, data: { approved: true } } });
  expect(await authorizeSupervisor("12-34")).toMatchObject({ ok: true, code: "ok" });
  expect(countFailures()).toBe(0);
  expect(backend.requests.at(-1)?.body).toEqual({ pin: "1234" });
  setServerEnv("prod");
  expect((await authorizeSupervisor("")).code).toBe("unconfigured");
});

test("without the backend, the device decides by PIN and access rules", async () => {
  const branch = { branchId: "12", branchName: "Cabang Uji" };
  const device = { deviceId: "0123456789abcdef", tag: "kasir" };
  adoptTerminalBinding({ terminalId: "7", terminalCode: "K01", ...branch, ...device });
  await markPinChangeRequired("u-admin");
  expect(await verifyLocalEscalation("909090", "order.void")).toEqual({
    ok: false,
    code: "denied",
    message: "Default PIN denied - change your PIN via Install / Forgot PIN first.",
  });
  await clearPinChangeRequired("u-admin");
  expect(await verifyLocalEscalation("909 090", "order.void")).toMatchObject({ userId: "u-admin" });
  expect((await verifyLocalEscalation("482913", "order.void")).message).toBe(
    "Authorization denied by server (3 attempts left).",
  );
  expect((await verifyLocalEscalation("1234567", "order.void")).code).toBe("invalid");
  expect((await verifyLocalEscalation("1111", "order.void")).code).toBe("invalid");
  // A right PIN on the device doesn't reset the count of failures.
  expect(await verifyLocalEscalation("1111", "order.void")).toMatchObject({ code: "locked" });
});

test("the backend approves the PIN of an owner who has never signed in here", async () => {
  bindDevice(backend);
  expect(await approveByPin("111222", "sale.refund")).toMatchObject({ ok: true, userId: "1" });
  expect((await approveByPin("482913", "sale.refund")).code).toBe("denied");
  expect((await approveByPin("121212", "sale.refund")).code).toBe("denied");
  // The PIN of an owner who is known to the device, but not to the backend.
  expect((await approveByPin("909090", "sale.refund")).code).toBe("denied");
  expect(countFailures()).toBe(3);
  expect(backend.requests).toHaveLength(4);
  // This action is allowed to all staff, so the device decides without the backend.
  expect(await approveByPin("482913", "petty.approve")).toMatchObject({ ok: true, userId: "budi" });
  expect(backend.requests).toHaveLength(4);
});

test("without the backend only supervisors who have signed in here can approve, and a message says if there are none", async () => {
  bindDevice(backend);
  backend.answerAlways("POST auth/supervisor-approve", { status: 503, body: {} });
  expect(await approveByPin("909090", "sale.refund")).toMatchObject({
    ok: true,
    userId: "u-admin",
  });
  expect((await approveByPin("111222", "sale.refund")).code).toBe("invalid");
  expect(countFailures()).toBe(1);

  await exec("INSERT INTO ms_posuser (id, role) VALUES ('1', 'Merchant Owner')");
  for (const pin of ["111222", "482913", "909090"]) {
    expect(await approveByPin(pin, "sale.refund")).toMatchObject({
      code: "offline",
      message: expect.stringMatching(/^Nobody who may approve this has signed in/),
    });
  }
  expect(countFailures()).toBe(1);
  await exec("DELETE FROM ms_posuser WHERE id = '1'");
});

test("the lock outlives a restart and ends after a minute", async () => {
  jest.useFakeTimers({ doNotFake: ["setTimeout", "nextTick", "queueMicrotask", "setImmediate"] });
  for (let i = 0; i < 5; i += 1) await verifyLocalEscalation("1", "order.void");

  const restart = async () => {
    jest.resetModules();
    const restarted: typeof import("./supervisor") = require("./supervisor");
    return (await restarted.verifyLocalEscalation("1", "order.void")).code;
  };
  expect(await restart()).toBe("locked");
  jest.setSystemTime(Date.now() + 60_000);
  expect(await restart()).toBe("invalid");
  expect(unitStore.values.get("tamboru.supervisor.attempts")).toBe("1");
  jest.useRealTimers();
});
