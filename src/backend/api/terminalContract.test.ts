/*
 * Checks the terminal routes as a device uses them before it belongs to a branch, from finding a
 * terminal to binding it. It also covers how the server address is chosen, how a new PIN is sent
 * for a user and when an offline grant applies. The build settings are shared by the tests and
 * point to a new demo backend before each one.
 */
import type { DemoBackend, ScriptedAnswer } from "../../../demo/backend";
import { connectDevice, signIn } from "../../../tests/unit/device";
import { stopTime, waitUntil } from "../../../tests/unit/stoppedTime";
import { buildSettings } from "../../platform/buildSettings";
import { buildGrant, saveGrant } from "../../session/grants";
import { setCustomBaseUrl } from "../../session/server";
import { adoptTerminalBinding } from "../../session/terminal";
import { bindTerminal } from "./terminalBinding";
import * as contract from "./terminalContract";

const BIND = "POST api/v1/terminals/{id}/bind";

let backend: DemoBackend;
beforeEach(async () => {
  backend = await connectDevice();
  buildSettings.terminalApiBaseUrl = backend.url;
});
afterEach(() => backend.close());

/**
 * Binds as a device that is being installed does: `postWithoutSession` replaces the default way to
 * send.
 */
const bind = (deviceId = "d1") =>
  bindTerminal("11", "246810", deviceId, contract.postWithoutSession);

test("finds a terminal, and binds the device to it", async () => {
  expect(await contract.fetchBranches()).toMatchObject({
    ok: true,
    offline: false,
    branches: [{ id: "B001" }, { id: "B004" }],
  });
  const { terminals } = await contract.fetchTerminals("B001");
  expect(terminals[2]).toMatchObject({ terminalId: "13", pairedKasirId: "11", pinSet: true });
  expect(await bind()).toMatchObject({ ok: true, data: { bound: true, tag: "kasir" } });
  expect(await bind("d2")).toMatchObject({ ok: false, is: "refused", status: 409 });
  // The first request asked for the branches, before the device was bound, so it couldn't name a
  // terminal.
  expect(backend.requests[0]?.headers["x-terminal-code"]).toBeUndefined();
});

// A success status isn't enough: an empty 201 and an HTML page with 200 both count as no answer. A
// lost connection leaves the status 0, as no built-in example takes the answer's place.
test.each<[string, ScriptedAnswer, object]>([
  ["a refusal", { status: 403, body: { error: "NO" } }, { is: "refused", status: 403 }],
  ["an empty answer", { status: 201, body: "" }, { is: "silent", status: 201 }],
  ["the login page of a guest network", { body: "<html>" }, { is: "silent", status: 200 }],
  ["a lost connection", { drop: "before" }, { is: "silent", status: 0 }],
])("after %s, the device isn't bound", async (_what, answer, expected) => {
  backend.answerNext(BIND, answer);
  expect(await bind()).toMatchObject({ ok: false, ...expected });
});

// The result is still `ok`, so callers must check `data.bound` as well. Text and numbers that mean
// no are understood too, while an answer that leaves out `bound` counts as bound.
test.each([false, "false", 0, "tidak"])(
  "the answer `bound: %j` means that the device isn't bound",
  async (bound) => {
    backend.answerNext(BIND, { body: { success: true, data: { bound } } });
    expect(await bind()).toMatchObject({ ok: true, data: { bound: false } });
  },
);

test("a request is given up after 9 seconds", async () => {
  // The answer would come after 60 seconds, far beyond the limit, so only the timeout can end the
  // request at 9 seconds.
  backend.answerNext(BIND, { delayMs: 60_000 });
  stopTime();
  const answer = bind();
  await waitUntil(() => backend.requests.length > 0);
  jest.advanceTimersByTime(9000);
  jest.useRealTimers();
  expect(await answer).toMatchObject({ ok: false, status: 0 });
});

// The terminal address wins over the general one, and that one over the chosen server. A slash at
// the end is dropped, and `/api/v1` is added unless the address ends with it already. That
// comparison is case-sensitive, so `/API/V1` gets the suffix as well.
test.each([
  ["", "", "", ""],
  ["", "", "http://c.test/", "http://c.test/api/v1"],
  ["", "http://a.test/", "http://c.test", "http://a.test/api/v1"],
  ["http://t.test/api/v1/", "http://a.test", "", "http://t.test/api/v1"],
  ["http://t.test/API/V1", "", "", "http://t.test/API/V1/api/v1"],
])(
  "built for the addresses %p and %p, with the server %p chosen, it sends to %p",
  async (...[terminalApi, api, chosen, expected]) => {
    Object.assign(buildSettings, { terminalApiBaseUrl: terminalApi, apiBaseUrl: api });
    setCustomBaseUrl(chosen);
    expect(contract.contractBase()).toBe(expected);
    // The slash in the id is encoded, so that the id stays a single path segment. Without a base
    // address, the events address is empty too.
    expect(contract.terminalEventsUrl("a/b")).toBe(
      expected && `${expected}/terminals/a%2Fb/events`,
    );
    expect(contract.terminalEventsUrl("..")).toBe("");
    if (!expected) expect(await bind()).toMatchObject({ ok: false, status: 0 });
    // The setup before each test resets only `terminalApiBaseUrl`, so this address would otherwise
    // carry over into later tests.
    buildSettings.apiBaseUrl = "";
  },
);

// The prefix `u_`, digits alone (leading zeros included) and a UUID in either case mark an id.
// "bima2" merely contains a digit, so it is a username.
test.each([
  ["u_7", "userId"],
  ["0042", "userId"],
  ["0190C9A8-5b1e-7c3d-8f00-aabbccddeeff", "userId"],
  ["bima2", "username"],
])("a new PIN for %p is sent with the user's %s", async (user, field) => {
  const session = signIn(backend);
  // The spaces around both ids must be gone from the path and the body.
  const request = { userIdOrUsername: ` ${user} `, merchantId: " B001 ", newPin: "4321" };
  await contract.requestPinReset(request);
  const [sent] = backend.requests;
  expect(sent?.path).toBe(`api/v1/staff/${user}/pin-reset`);
  expect(sent?.body).toEqual({ merchantId: "B001", pin: "4321", [field]: user });
  expect(sent?.headers.authorization).toBe(`Bearer ${session.authToken}`);
});

// The status 0 with `offline: false` sets a request that was never sent apart from a lost
// connection.
test('a new PIN for the user id ".." isn\'t sent', async () => {
  const request = { userIdOrUsername: "..", merchantId: "B001", newPin: "4321" };
  expect(await contract.requestPinReset(request)).toEqual({ ok: false, offline: false, status: 0 });
  expect(backend.requests).toEqual([]);
});

test("returns the offline grant of the signed-in user", async () => {
  expect(await contract.readGrant()).toBeNull();
  adoptTerminalBinding({
    terminalId: "11",
    terminalCode: "KMGKSR1",
    branchId: "B001",
    branchName: "Kopi Lembayung Kemang",
    deviceId: "d1",
    tag: "kasir",
  });
  signIn(backend);
  const ids = { userId: "2", terminalId: "11", deviceId: "d1" };
  saveGrant(buildGrant({ ...ids, staffPin: "222333" }));
  expect(await contract.readGrant()).toMatchObject({
    userId: "2",
    username: "bima",
    terminalCode: "KMGKSR1",
    tag: "kasir",
  });
  // The terminal code is compared without outer spaces and the username without regard to case.
  // Each of the last three calls differs from the grant in one field, which is enough to make it
  // invalid.
  const isValid = contract.grantValidFor;
  expect(await isValid({ terminalCode: " KMGKSR1 ", username: "BIMA" })).toBe(true);
  expect(await isValid({ terminalCode: "KMGKSR1", userId: "3" })).toBe(false);
  expect(await isValid({ terminalCode: "KMGKSR1", username: "ratna" })).toBe(false);
  expect(await isValid({ terminalCode: "KMGBAR1", userId: "2" })).toBe(false);
});
