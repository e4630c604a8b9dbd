import type { DemoBackend } from "../../../demo/backend";
import { connectDevice, DEVICE_ID, signIn } from "../../../tests/unit/device";
import { setItem, setJSON } from "../../base/store";
import { getPendingRevoke, markPendingRevoke } from "../../session/pendingRevoke";
import { callStaffLogin } from "../../staff/signIn/staffLogin";
import * as revokes from "./unreportedSignOuts";

const LOGOUT = "api/v1/auth/terminal-logout";

let backend: DemoBackend;

beforeEach(async () => {
  backend = await connectDevice();
  await setItem("tamboru.device.id", DEVICE_ID);
});
afterEach(() => backend.close());

const listSentSignOuts = () =>
  backend.requests.filter(({ path }) => path === LOGOUT).map(({ body }) => body);

test("a refused sign-out stays queued, and an accepted one is deleted in both places", async () => {
  await setJSON("tamboru.sync.pendingRevoke", ["s1", "s2"]);
  markPendingRevoke({ sessionId: "s2", userId: "u1" });
  backend.answerNext(`POST ${LOGOUT}`, { status: 500 });
  await revokes.flushPendingRevokes();
  expect(listSentSignOuts()).toMatchObject([{ sessionId: "s1" }, { sessionId: "s2" }]);
  expect(await revokes.listOldSignOuts()).toEqual(["s1"]);
  expect(getPendingRevoke()).toBeNull();
});

test("a sign-out from before the present sign-in is deleted without being sent", async () => {
  jest.useFakeTimers({ now: Date.now() - 60_000, doNotFake: ["setTimeout", "nextTick"] });
  markPendingRevoke({ userId: "7" });
  jest.useRealTimers();
  await setJSON("tamboru.sync.pendingRevoke", []);
  signIn(backend);
  await revokes.flushPendingRevokes();
  expect(listSentSignOuts()).toEqual([]);
  expect(getPendingRevoke()).toBeNull();
});

test("an unsent sign-out isn't sent if its user has signed in again, but it is if a colleague has", async () => {
  const bima = {
    username: "bima",
    password: "tubruk-2",
    deviceId: DEVICE_ID,
    terminalCode: "KMGKSR1",
  };
  markPendingRevoke({ userId: "2" });
  const signingIn = callStaffLogin({ ...bima, terminalPin: "246810" });
  await revokes.flushPendingRevokes();
  expect((await signingIn).status).toBe(200);
  expect(listSentSignOuts()).toEqual([]);
  markPendingRevoke({ userId: "1" });
  await callStaffLogin(bima);
  await revokes.flushPendingRevokes();
  expect(listSentSignOuts()).toMatchObject([{ userId: "1" }]);
});
