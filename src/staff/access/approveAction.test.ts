import type { DemoBackend } from "../../../demo/backend";
import { bindDevice, connectDevice } from "../../../tests/unit/device";
import { exec, initDb } from "../../base/db/database";
import { setLang } from "../../base/i18n/language";
import { setServerEnv } from "../../session/server";
import { savePinHash } from "../pins/pinRecords";
import { attemptsLeft, makeApprovalAndResetFailures } from "./approval";
import { approveAction } from "./approveAction";

const ROUTE = "POST api/v1/terminals/{id}/supervisor-approve";
const request = {
  terminalId: "11",
  supervisorUserId: 12,
  supervisorPin: "482913",
  action: "ORDER_VOID",
  refId: " TRX-1 ",
  reason: "salah input",
};

let backend: DemoBackend;

beforeAll(async () => {
  setLang("en");
  await initDb();
  await exec(`INSERT INTO ms_posuser (id, role) VALUES ('o1', 'owner')`);
  await exec(`INSERT INTO ms_posuseraccess (userId, accessKey) VALUES ('Merchant Owner', '*')`);
  await savePinHash("o1", "482913");
});
beforeEach(async () => {
  backend = await connectDevice();
  bindDevice(backend);
  makeApprovalAndResetFailures();
});
afterEach(() => backend.close());

test("returns the approval as the backend has stored it", async () => {
  backend.answerNext(ROUTE, { body: { success: true, data: { approvalId: "A-1" } } });
  expect(await approveAction(request, "order.void")).toEqual({
    ok: true,
    approval: { approvalId: "A-1", supervisorUserId: "12", action: "ORDER_VOID", refId: "TRX-1" },
  });
});

test("without an answer the device decides, but it can't approve a free order", async () => {
  backend.answerNext(ROUTE, { drop: "before" });
  expect(await approveAction(request, "order.void")).toEqual({
    ok: true,
    approval: { supervisorUserId: "o1", action: "ORDER_VOID", refId: "TRX-1" },
  });
  setServerEnv("prod");
  const compliment = { ...request, action: "COMPLIMENT_SETTLE", refId: "1234567" };
  expect(await approveAction(compliment, "order.void")).toEqual({
    ok: false,
    message: "Compliment requires online + a server order (create-first).",
  });
});

test("a refusal says how many attempts are left, until approvals are locked", async () => {
  setServerEnv("prod");
  const wrong = { ...request, supervisorPin: "111111" };
  const messages: string[] = [];
  for (let tries = 0; tries < 5; tries += 1) {
    const outcome = await approveAction(wrong, "order.void");
    messages.push(outcome.ok ? "" : outcome.message);
  }
  expect(messages[0]).toBe("Enter the 6-digit supervisor PIN. (4 attempts left)");
  expect(messages[4]).toBe("Temporarily locked, try again in 60s.");
});

test("without the backend, a supervisor who has never signed in here gets a message and loses no attempt", async () => {
  setServerEnv("prod");
  await exec(`INSERT INTO ms_posuser (id, role) VALUES ('1', 'owner')`);
  const message = "Whoever has never signed in on this device can approve only with a network.";
  const named = { ...request, supervisorUserId: 1 };
  expect(await approveAction(named, "order.void")).toEqual({ ok: false, message });
  expect(attemptsLeft()).toBe(5);
  // The device doesn't know supervisor 12. So the PIN may be a guess at a colleague's, and counts
  // as a failure.
  const unnamed = { ...request, supervisorPin: "111222" };
  expect(await approveAction(unnamed, "order.void")).toEqual({
    ok: false,
    message: `${message} (4 attempts left)`,
  });
});
