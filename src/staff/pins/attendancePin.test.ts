import { exec, initDb } from "../../base/db/database";
import { buildGrant, saveGrant } from "../../session/grants";
import { logout, saveSession } from "../../session/session";
import {
  isPinLocked,
  pinAttemptsLeft,
  pinLockRemainingSec,
  verifyAttendancePin,
} from "./attendancePin";
import { savePinHash } from "./pinRecords";

beforeAll(async () => {
  await initDb();
  await Promise.all([
    savePinHash("ani", "1111"),
    savePinHash("budi", "2222"),
    savePinHash("citra", "4444"),
  ]);
});
beforeEach(() =>
  exec("DELETE FROM ms_posuser; INSERT INTO ms_posuser (id) VALUES ('ani'), ('new'), ('budi')"),
);

test.each([
  ["2222", { ok: true, userId: "budi" }],
  [" 1-1 1.1 ", { ok: true, userId: "ani" }],
  ["3333", { ok: false }],
  ["abc", { ok: null }],
])("the user with the PIN %j is found", async (pin, owner) => {
  expect(await verifyAttendancePin(pin)).toEqual(owner);
});

test("the signed-in user is found by their offline grant or by their user name", async () => {
  saveSession({ userId: "15", username: "citra" });
  const ids = { userId: "15", terminalId: "7", deviceId: "d" };
  saveGrant(buildGrant({ ...ids, staffPin: "3333" }));
  expect(await verifyAttendancePin("3333")).toEqual({ ok: true, userId: "15" });
  expect(await verifyAttendancePin("4444")).toEqual({ ok: true, userId: "citra" });
  await exec("DELETE FROM ms_posuser");
  expect(await verifyAttendancePin("3333")).toEqual({ ok: null });
  logout();
});

test("if the staff list can't be read, only the signed-in user's PIN is found, and wrong PINs still lock it", async () => {
  saveSession({ userId: "citra" });
  await exec("ALTER TABLE ms_posuser RENAME TO damaged");
  expect(await verifyAttendancePin("4444")).toEqual({ ok: true, userId: "citra" });
  for (let i = 0; i < 5; i += 1) expect(await verifyAttendancePin("1111")).toEqual({ ok: null });
  expect(await verifyAttendancePin("4444")).toEqual({ ok: null });
  await exec("ALTER TABLE damaged RENAME TO ms_posuser");
  logout();
});

test("the screen can respond between the checks of two users' PINs", async () => {
  const tap = jest.fn();
  setTimeout(tap, 0);
  await verifyAttendancePin("2222");
  expect(tap).toHaveBeenCalled();
});

test("five wrong PINs lock for a minute, in which the right one is refused too", async () => {
  jest.useFakeTimers({ doNotFake: ["setTimeout", "nextTick", "queueMicrotask", "setImmediate"] });
  await verifyAttendancePin("1111");
  for (let i = 0; i < 5; i += 1) expect(await verifyAttendancePin("9999")).toEqual({ ok: false });
  expect([isPinLocked(), pinLockRemainingSec(), pinAttemptsLeft()]).toEqual([true, 60, 0]);
  expect(await verifyAttendancePin("1111")).toEqual({ ok: false });
  jest.setSystemTime(Date.now() + 60_000);
  expect(await verifyAttendancePin("1111")).toEqual({ ok: true, userId: "ani" });
  expect(pinAttemptsLeft()).toBe(5);
  jest.useRealTimers();
});

test("a right PIN doesn't reset the failures of a colleague, and neither does a restart", async () => {
  for (let i = 0; i < 5; i += 1) {
    expect(await verifyAttendancePin("9999")).toEqual({ ok: false });
    expect(await verifyAttendancePin("1111")).toEqual({ ok: true, userId: "ani" });
  }
  expect(await verifyAttendancePin("2222")).toEqual({ ok: false });
  jest.resetModules();
  const restarted: typeof import("./attendancePin") = require("./attendancePin");
  expect(await restarted.verifyAttendancePin("2222")).toEqual({ ok: false });
  expect(await restarted.verifyAttendancePin("1111")).toEqual({ ok: true, userId: "ani" });
});
