/*
 * Checks the two halves of leaving a branch: a supervisor's PIN approves it, then the device drops
 * its binding and tells the backend. The users and their PINs are stored once for the whole file,
 * while each test gets a new backend, a bound device and a cleared count of failed PINs. Leaving
 * returns before the backend has answered, so the local state is checked at once and the requests
 * are awaited separately.
 */
import type { DemoBackend } from "../../../demo/backend";
import { bindDevice, connectDevice, DEVICE_ID, signIn } from "../../../tests/unit/device";
import { exec, initDb } from "../../base/db/database";
import { setLang } from "../../base/i18n/language";
import { getItem, setItem } from "../../base/store";
import { getBinding, getTerminal } from "../../session/binding";
import { getDeviceRole } from "../../session/device/deviceRole";
import { getSession } from "../../session/session";
import { attemptsLeft, makeApprovalAndResetFailures } from "../access/approval";
import { savePinHash } from "../pins/pinRecords";
import { approveLeavingBranch, leaveBranch } from "./leaveBranch";

let backend: DemoBackend;
beforeAll(async () => {
  // The expected messages below are the English texts.
  setLang("en");
  await initDb();
  await exec("INSERT INTO ms_posuser (id, role) VALUES ('1', 'owner'), ('2', 'staff')");
  await exec("INSERT INTO ms_posuseraccess (userId, accessKey) VALUES ('Merchant Owner', '*')");
  await Promise.all([savePinHash("1", "111222"), savePinHash("2", "222333")]);
});
beforeEach(async () => {
  backend = await connectDevice();
  bindDevice(backend);
  // Failed PINs are counted across calls. Without this reset, the number of attempts left would
  // depend on earlier tests.
  makeApprovalAndResetFailures();
});
afterEach(() => backend.close());

test("only a user who may change the settings can approve that the device leaves its branch", async () => {
  expect(await approveLeavingBranch("111222")).toEqual({ ok: true, approvedBy: "owner:1" });
  // This is the correct PIN of user 2, who lacks the right to change settings. It still uses up an
  // attempt.
  expect(await approveLeavingBranch("222333")).toEqual({
    ok: false,
    message: "Authorization denied by server (4 attempts left).",
  });
  // A PIN that is too short is turned down before it's compared with any stored one, so the count
  // stays at 4.
  const short = { ok: false, message: "Enter the 6-digit supervisor PIN." };
  expect(await approveLeavingBranch("111")).toEqual(short);
  expect(attemptsLeft()).toBe(4);
});

test("leaving is reported to the backend in the terminal's name, and the device deletes the binding", async () => {
  const session = signIn(backend);
  await setItem("tamboru.printer.stations", "[]");
  // Read beforehand, because `leaveBranch` needs the terminal's and the device's ID, and the
  // stored binding is gone afterwards.
  const binding = getBinding();
  if (!binding) throw new Error("The device is not bound.");
  leaveBranch(binding, "owner:1");
  expect([getBinding(), getSession()]).toEqual([null, null]);
  expect(getTerminal()).toEqual({ terminalCode: "", branchId: "", branchName: "" });
  expect(getDeviceRole()).toBe("full_access");
  expect(await getItem("tamboru.printer.stations")).toBeNull();

  // `leaveBranch` returns no promise for its requests, so the test polls until two of them have
  // been answered with 200.
  const answered = () => backend.requests.filter(({ status }) => status === 200);
  while (answered().length < 2) await new Promise((resolve) => setTimeout(resolve, 10));
  const sent = answered().map(({ path, body, headers }) => ({ path, body, headers }));
  // These values are deleted from the device by `leaveBranch`. Finding them here proves that the
  // requests took them before the deletion.
  const headers = expect.objectContaining({
    "x-terminal-code": "KMGKSR1",
    "x-branch-id": "B001",
    authorization: `Bearer ${session.authToken}`,
  });
  const at = "api/v1/terminals/11";
  // `arrayContaining` ignores the order, since the two requests run at the same time, but it would
  // also accept extra ones. The length rules those out.
  expect(sent).toHaveLength(2);
  expect(sent).toEqual(
    expect.arrayContaining([
      { path: `${at}/unbind`, body: { deviceId: DEVICE_ID, approvedBy: "owner:1" }, headers },
      { path: `${at}/release`, body: { deviceId: DEVICE_ID }, headers },
    ]),
  );
  expect(backend.merchant.branches[0]?.terminals[0]?.deviceId).toBeUndefined();
});
