/*
 * Runs the terminal's sign-in, PIN check, readiness and sign-out calls against a demo backend that
 * each test connects to afresh and closes again. The first test follows one user through a whole
 * visit, so its steps build on each other. The others look at one request's body or at how
 * prepared answers are read.
 */
import type { DemoBackend } from "../../../demo/backend";
import { connectDevice, signIn } from "../../../tests/unit/device";
import { fetchOccupant } from "../../shop/posConfig/terminalSetup";
import { bindTerminal } from "./terminalBinding";
import {
  fetchTerminalReadiness,
  logoutRevoke,
  pinVerifyTerminalPin,
  staffLogin,
  terminalLogout,
} from "./terminalStaff";

let backend: DemoBackend;
beforeEach(async () => {
  backend = await connectDevice();
});
afterEach(() => backend.close());

test("staff sign in at a terminal, have their PIN checked and sign out", async () => {
  await bindTerminal("11", "246810", "d1");
  const login = { username: "bima", password: "tubruk-2", deviceId: "d1", terminalCode: "KMGKSR1" };
  const answer = await staffLogin(login);
  expect(answer).toMatchObject({ data: { userId: "2" } });
  const token = answer.ok ? String(answer.data.authToken) : "";
  // `staffLogin` stores no session on this device, so the token from its answer has to be handed
  // to the PIN check.
  expect(await pinVerifyTerminalPin("11", "222333", { token })).toMatchObject({
    data: { verified: true, pinVersion: 1 },
  });
  expect(await pinVerifyTerminalPin("11", "999999", { token })).toMatchObject({
    status: 401,
    errorCode: "USER_PIN_INVALID",
  });
  signIn(backend, "ratna");
  expect(await fetchOccupant("11")).toMatchObject({ data: { occupant: { username: "bima" } } });
  // The padded id is trimmed to "d1" before it goes into the query.
  expect(await fetchTerminalReadiness("11", { deviceId: " d1 " })).toMatchObject({
    data: { needsShift: false, needsCash: false, grantValid: true },
  });
  expect(await terminalLogout("d1")).toMatchObject({
    data: { loggedOut: true, deviceStillBound: true },
  });
});

test("a sign-out request names this device", async () => {
  expect(await logoutRevoke({ sessionId: "s1" })).toMatchObject({ data: { revoked: true } });
  // The request names no device, so `logoutRevoke` fills in the id from `getDeviceId`.
  expect(backend.requests[0]?.body).toEqual({
    sessionId: "s1",
    deviceId: expect.stringMatching(/^[0-9a-f]{16}$/),
  });
});

// Only the boolean true counts as verified, so the text "true" gives false. The version is cut to
// a whole number, "3.9" to 3, while -2 and empty text give 0.
test.each([
  [
    { verified: true, pinVersion: "3.9" },
    { verified: true, pinVersion: 3 },
  ],
  [
    { verified: "true", pinVersion: -2 },
    { verified: false, pinVersion: 0 },
  ],
  [{ pinVersion: "" }, { pinVersion: 0 }],
])("reads the PIN check's answer %j", async (data, expected) => {
  backend.answerNext("POST api/v1/terminals/{id}/pin-verify", { body: { data } });
  expect(await pinVerifyTerminalPin("11", "222333")).toEqual({
    ok: true,
    data: expected,
    fromDummy: false,
  });
});
