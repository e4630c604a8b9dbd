import type { DemoBackend } from "../../../demo/backend";
import { connectDevice, DEVICE_ID, signIn } from "../../../tests/unit/device";
import { setItem, setJSON } from "../../base/store";
import { getPendingRevoke, markPendingRevoke } from "../../session/pendingRevoke";
import { closePinStage, openPinStage } from "../../staff/signIn/pendingPin";
import * as revokes from "./revokes";

const LOGOUT = "api/v1/auth/terminal-logout";

let backend: DemoBackend;

beforeEach(async () => {
  backend = await connectDevice();
  await setItem("tamboru.device.id", DEVICE_ID);
});
afterEach(() => backend.close());

const askedToEnd = () =>
  backend.requests.filter(({ path }) => path === LOGOUT).map(({ body }) => body);

test("a refused revoke waits for the next time, an accepted one is forgotten in both places", async () => {
  await setJSON("tamboru.sync.pendingRevoke", ["s1", "s2"]);
  markPendingRevoke({ sessionId: "s2", userId: "u1" });
  backend.answerNext(`POST ${LOGOUT}`, { status: 500 });
  await revokes.flushPendingRevokes();
  expect(askedToEnd()).toMatchObject([{ sessionId: "s1" }, { sessionId: "s2" }]);
  expect(await revokes.listOldRevokes()).toEqual(["s1"]);
  expect(getPendingRevoke()).toBeNull();
});

test("a sign-out from before this sign-in is forgotten unsent", async () => {
  jest.useFakeTimers({ now: Date.now() - 60_000, doNotFake: ["setTimeout", "nextTick"] });
  markPendingRevoke({ userId: "7" });
  jest.useRealTimers();
  await setJSON("tamboru.sync.pendingRevoke", []);
  signIn(backend);
  await revokes.flushPendingRevokes();
  expect(askedToEnd()).toEqual([]);
  expect(getPendingRevoke()).toBeNull();
});

test("a sign-out ends nothing while the same user's next session waits for its PIN", async () => {
  markPendingRevoke({ userId: "2" });
  openPinStage({ kind: "online", username: "bima", answer: {} });
  await revokes.flushPendingRevokes();
  expect(askedToEnd()).toEqual([]);
  closePinStage();
  await revokes.flushPendingRevokes();
  expect(askedToEnd()).toMatchObject([{ userId: "2" }]);
});
