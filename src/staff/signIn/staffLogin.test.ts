/*
 * Checks how the backend's answers to a sign-in are sorted into outcomes, and when the request is
 * sent again or not at all. Each test scripts the demo backend, calls `callStaffLogin` and then
 * looks at the result and at the number of requests that arrived.
 */
import type { DemoBackend, ScriptedAnswer } from "../../../demo/backend";
import { connectDevice } from "../../../tests/unit/device";
import { stopTime, waitUntil } from "../../../tests/unit/stoppedTime";
import { isContractConfigured } from "../../backend/api/contractRequest";
import { buildSettings } from "../../platform/buildSettings";
import { setServerEnv } from "../../session/server";
import { callStaffLogin, type LoginOutcome, readLoginOutcome } from "./staffLogin";

const ROUTE = "POST api/v1/auth/terminal-login";
const request = { username: "bima", password: "tubruk-2", deviceId: "d" };

let backend: DemoBackend;
beforeEach(async () => {
  backend = await connectDevice();
});
afterEach(() => backend.close());

// Several rules overlap here, and the order decides. `credentialOk: false` means "rejected" even
// with status 500, but with 409 the conflict wins. A `PIN_REQUIRED` asks for the terminal's PIN
// with 401 or 423, but not with 403. A user id is no session if a `stage` comes with it, and
// `requiresPin` must be a real `true`, not text.
test.each<[ScriptedAnswer, LoginOutcome]>([
  [{ body: { data: { userId: 12 } } }, "session"],
  [{ body: { userId: null, user_id: 12 } }, "session"],
  [{ body: { data: { userId: 12, stage: "pick-terminal" } } }, "none"],
  [{ body: { requiresPin: true } }, "credential"],
  [{ body: { requiresPin: "true" } }, "none"],
  [{ body: { credentialOk: false } }, "rejected"],
  [{ status: 500, body: { credentialOk: false } }, "rejected"],
  [{ status: 401, body: { error: "PIN_LOCKED" } }, "terminalPin"],
  [{ status: 423, body: { error: "PIN_REQUIRED" } }, "terminalPin"],
  [{ status: 401, body: { error: "PIN_REQUIRED", data: {} } }, "terminalPin"],
  [{ status: 401, body: { error: "PIN_REQUIRED", data: null } }, "terminalPin"],
  [{ status: 401, body: { data: { error: "PIN_INVALID" } } }, "terminalPin"],
  [{ status: 401, body: { error: { code: "PIN_REQUIRED" } } }, "terminalPin"],
  [{ status: 401, body: { error: "INVALID_LOGIN", data: {} } }, "rejected"],
  [{ status: 401, body: "Unauthorized" }, "rejected"],
  [{ status: 403, body: { error: "PIN_REQUIRED" } }, "none"],
  // Only the terminal's PIN can be typed together with the password. So this is a refusal of the
  // user.
  [{ status: 403, body: { error: "USER_PIN_LOCKED" } }, "rejected"],
  [{ status: 409, body: { credentialOk: false } }, "conflict"],
  [{ status: 500, body: "<h1>Server error</h1>" }, "none"],
  [{ status: 403, body: "<h1>Forbidden</h1>" }, "none"],
  [{ body: { success: false, error: "ACCOUNT_DISABLED" } }, "rejected"],
  [{ body: { success: false, error: "PIN_REQUIRED" } }, "terminalPin"],
])('the answer %j to a sign-in means "%s"', async (answer, outcome) => {
  backend.answerNext(ROUTE, answer);
  expect(readLoginOutcome(await callStaffLogin(request))).toBe(outcome);
  // An answer with an error status, even 500, is still an answer, so the request isn't repeated.
  expect(backend.requests).toHaveLength(1);
});

test("after a lost connection or a timeout, the request is sent once more", async () => {
  backend.answerNext(ROUTE, { drop: "before" });
  backend.answerNext(ROUTE, { body: { userId: 12 } });
  expect(await callStaffLogin(request)).toMatchObject({ status: 200 });
  // Never answers, so only the timeout can end the attempt.
  const silence = { body: {}, delayMs: Number.POSITIVE_INFINITY };
  backend.answerNext(ROUTE, silence);
  backend.answerNext(ROUTE, silence);
  stopTime();
  const answer = callStaffLogin(request, { timeoutMs: 30 });
  // The first part used two requests, so these are the third and fourth. The clock moves only once
  // a request has arrived, and each attempt gets its own 30 ms.
  for (const requestCount of [3, 4]) {
    await waitUntil(() => backend.requests.length === requestCount);
    jest.advanceTimersByTime(30);
  }
  expect(await answer).toMatchObject({ reached: false });
  jest.useRealTimers();
  expect(backend.requests).toHaveLength(4);
});

test("a sign-in that the user cancels isn't sent again", async () => {
  const { arrived } = backend.holdNext(ROUTE);
  const leaving = new AbortController();
  const answer = callStaffLogin(request, { signal: leaving.signal });
  // Cancels only after the request has arrived. Otherwise the count could be 0, and the test
  // wouldn't show that a cancelled request differs from a lost connection, which is repeated.
  await arrived;
  leaving.abort();
  expect(await answer).toMatchObject({ reached: false });
  expect(backend.requests).toHaveLength(1);
});

test("a device without a server sends no password anywhere", async () => {
  setServerEnv("prod");
  expect(await callStaffLogin(request)).toMatchObject({ reached: false });
  // The demo backend still runs, so a password sent to it would show up here.
  expect(backend.requests).toEqual([]);
});

test("a device that works with built-in examples sends no password, even if it has a server address", async () => {
  buildSettings.dummy = "1";
  expect(await callStaffLogin(request)).toMatchObject({ reached: false });
  // Sets a second server address as well; the built-in examples must win over both.
  buildSettings.terminalApiBaseUrl = backend.url;
  expect(isContractConfigured()).toBe(false);
  // These settings are shared by the whole module, so they are put back for whatever runs next.
  Object.assign(buildSettings, { dummy: "", terminalApiBaseUrl: "" });
  expect(backend.requests).toEqual([]);
});
