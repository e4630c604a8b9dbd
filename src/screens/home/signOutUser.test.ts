/*
 * Checks `signOutUser` against a test backend in two races: a closing count that is still being
 * sent when the user signs out, and a report of the sign-out that is still on its way when the
 * same user signs in again. Each test closes its backend at the end.
 */
import { connectDevice, connectTill, DEVICE_ID, signIn } from "../../../tests/unit/device";
import { exec, initDb } from "../../base/db/database";
import { isLoggedIn } from "../../session/session";
import {
  createClosingEntries,
  createOpeningEntries,
  sendShiftClosing,
  sendShiftOpening,
} from "../../shop/shifts/sendShiftChanges";
import { callStaffLogin } from "../../staff/signIn/staffLogin";
import { flushPendingRevokes } from "../../sync/push/unreportedSignOuts";
import { signOutUser } from "./signOutUser";

test("if a cashier signs out right after counting the drawer, the backend still gets the count", async () => {
  const backend = await connectDevice();
  signIn(backend);
  await initDb();
  await exec(`INSERT INTO tr_shiftlog (id, branchId, terminalId, status)
    VALUES ('s1', 'B001', 'KMGKSR1', 'open')`);
  const counted = { shiftId: "s1", cash: 300_000, note: "" };
  await sendShiftOpening(createOpeningEntries(counted));

  // Left running on purpose: awaiting it here would remove the race that the test is about.
  void sendShiftClosing(createClosingEntries(counted));
  await signOutUser();
  expect(isLoggedIn()).toBe(false);
  const drawer = { status: "CLOSED", actualCash: 300_000 };
  expect(backend.merchant.cashRegister.sessions).toMatchObject([drawer]);
  await backend.close();
});

test("a user who signs in again at once over a slow connection stays signed in", async () => {
  const backend = await connectTill();
  const signOut = "api/v1/auth/terminal-logout";
  // The delay keeps the report unanswered after `signOutUser` returns, since that doesn't wait for
  // it.
  backend.answerNext(`POST ${signOut}`, { delayMs: 300 });
  await signOutUser();
  // A push ends with this call too.
  const flushed = flushPendingRevokes();
  const bima = { username: "bima", password: "tubruk-2" };
  const terminal = { deviceId: DEVICE_ID, terminalCode: "KMGKSR1" };
  const { body } = await callStaffLogin({ ...bima, ...terminal });
  await flushed;
  // Anything still pending would be sent now and appear below as a second request.
  await flushPendingRevokes();
  const signOutRequests = backend.requests.filter(({ path }) => path === signOut);
  expect(signOutRequests).toMatchObject([{ body: { userId: "2", deviceId: DEVICE_ID } }]);
  expect(signOutRequests[0]?.headers.authorization).toMatch(/^Bearer ./);
  const headers = { Authorization: `Bearer ${body.authToken}` };
  // The new session's token must still be accepted after the late report of the old one.
  const occupant = await fetch(`${backend.url}/api/v1/terminals/11/occupant`, { headers });
  expect(occupant.status).toBe(200);
  await backend.close();
});
