import type { DemoBackend } from "../../../demo/backend";
import type { PinHolder } from "../../../demo/pins";
import { bindDevice, connectDevice } from "../../../tests/unit/device";
import { waitUntil } from "../../../tests/unit/stoppedTime";
import { exec } from "../../base/db/database";
import { runInOrder } from "../../base/runInOrder";
import { ADMIN_ID } from "../../base/seedIds";
import { secureStore } from "../../platform/secureStore";
import { verifyGrantPin } from "../../session/grants";
import { setServerEnv } from "../../session/server";
import { getSession, logout } from "../../session/session";
import { exitBranchAll } from "../../session/terminal";
import { makeApprovalAndResetFailures } from "../../staff/access/approval";
import { approveAction } from "../../staff/access/approveAction";
import { approveByPin } from "../../staff/access/supervisor";
import { findPinOwner, resetPinFailures } from "../../staff/pins/attendancePin";
import { changePin } from "../../staff/pins/changePin";
import { removePinHash, savePinHash } from "../../staff/pins/pinRecords";
import { submitPassword } from "../../staff/signIn/passwordStage";
import { getPendingSignIn } from "../../staff/signIn/pendingPin";
import { submitStaffPin } from "../../staff/signIn/pinStage";
import { seedIfEmpty } from "../../sync/seed/seedIfEmpty";
import { clockWithPin } from "./attendance";
import { openShift } from "./openShift";

/** The first PIN, which the merchant gives to all staff. */
const PIN = "123456";
const OWNER = { id: "1", username: "ratna", password: "lembayung-1", name: "Ratna Wijaya" };
const CASHIER = { id: "2", username: "bima", password: "tubruk-2", name: "Bima Prasetyo" };

let backend: DemoBackend;

beforeAll(() => seedIfEmpty());
beforeEach(async () => {
  backend = await connectDevice();
  exitBranchAll();
  bindDevice(backend);
  for (const user of backend.merchant.staff) user.pin = PIN;
  await exec("DELETE FROM tr_shiftlog; DELETE FROM ms_posuser WHERE id <> 'u-admin'");
  for (const { id } of [OWNER, CASHIER]) await removePinHash(id);
  makeApprovalAndResetFailures();
});
afterEach(async () => {
  logout();
  await backend.close();
});

async function signIn({ username, password }: typeof OWNER, pin = PIN) {
  logout();
  await submitPassword({ username, password, terminalPin: "" }, new AbortController().signal);
  const stage = getPendingSignIn()?.stage;
  expect(stage && (await submitStaffPin(stage, pin))).toEqual({ kind: "done" });
}

const disconnect = () => backend.answerAlways("*", { drop: "before" });

test("the first user can clock in while the sign-in is still storing them", async () => {
  await exec("UPDATE ms_posuser SET flagActive = 0");
  // The device first deletes the staff of its former branch.
  void runInOrder("former staff", () => new Promise((resolve) => setTimeout(resolve, 500)));
  const signingIn = signIn(CASHIER);
  await waitUntil(() => getSession() !== null);
  expect(await clockWithPin(PIN, "in")).toEqual({ ok: true, name: CASHIER.name });
  await signingIn;
  await exec("UPDATE ms_posuser SET flagActive = 1");
});

test("two users who sign in one after the other can clock in though the keystore doesn't answer", async () => {
  await signIn(CASHIER);
  let answer = () => {};
  const silence = new Promise<void>((resolve) => {
    answer = resolve;
  });
  const keystore = jest.spyOn(secureStore, "set").mockReturnValue(silence);
  const signIns: Promise<void>[] = [];
  try {
    for (const user of [OWNER, CASHIER]) {
      signIns.push(signIn(user));
      await waitUntil(() => getSession()?.userId === user.id);
      expect(await clockWithPin(PIN, "in")).toEqual({ ok: true, name: user.name });
    }
  } finally {
    keystore.mockRestore();
    answer();
    await Promise.all(signIns);
  }
});

test("a keystore that doesn't answer doesn't allow more than five wrong PINs", async () => {
  await signIn(CASHIER);
  let answer = () => {};
  const silence = new Promise<null>((resolve) => {
    answer = () => resolve(null);
  });
  const keystore = jest.spyOn(secureStore, "get").mockReturnValue(silence);
  const guesses = ["1111", "2222", "3333", "4444", "5555"].map((pin) => clockWithPin(pin, "in"));
  const silent = new Promise((resolve) => setTimeout(resolve, 500));
  const next = clockWithPin(PIN, "in");
  expect(await Promise.race([next, silent])).toBeUndefined();
  keystore.mockRestore();
  answer();
  await Promise.all([...guesses, next]);
  for (const id of [CASHIER.id, ADMIN_ID]) resetPinFailures(id);
});

describe.each([
  ["the owner", [OWNER, CASHIER]],
  ["the cashier", [CASHIER, OWNER]],
])("two people with the same PIN, when %s signs in first", (_, order) => {
  beforeEach(async () => {
    for (const person of order) await signIn(person);
  });

  test.each(["online", "offline"])("each is recognised as themselves %s", async (network) => {
    if (network === "offline") disconnect();
    await signIn(CASHIER);
    expect(getSession()).toMatchObject({ userId: CASHIER.id });
    expect(getSession()?.approvedBy).toBeUndefined();
    expect(await clockWithPin(PIN, "in")).toEqual({ ok: true, name: CASHIER.name });
    expect(await openShift({ pin: PIN, openingCash: 1000, note: "" })).toEqual({ ok: true });
    await signIn(OWNER);
    expect(await clockWithPin(PIN, "in")).toEqual({ ok: true, name: OWNER.name });
  });

  test("only the owner can approve offline", async () => {
    await signIn(CASHIER);
    disconnect();
    const approveAs = ({ id }: typeof OWNER, supervisorPin = PIN) => {
      const what = { action: "ORDER_VOID", refId: "TRX-1", reason: "salah input" };
      const who = { supervisorUserId: Number(id), supervisorPin };
      return approveAction({ terminalId: "11", ...who, ...what }, "order.void");
    };
    expect(await approveByPin(PIN, "sale.refund")).toMatchObject({ ok: true, userId: OWNER.id });
    expect(await approveAs(OWNER)).toMatchObject({ approval: { supervisorUserId: OWNER.id } });
    for (let tries = 0; tries < 4; tries += 1) {
      expect(await approveAs(CASHIER)).toMatchObject({ ok: false });
    }
    // Wrong PINs still lock all approvals.
    expect(await approveAs(OWNER, "999999")).toMatchObject({ ok: false });
    expect(await approveAs(OWNER)).toMatchObject({ ok: false });
  });

  test("the signed-in user's PIN is changed first, then the colleague's", async () => {
    const pinOf = ({ id }: typeof OWNER) =>
      backend.merchant.staff.find((user) => user.id === id)?.pin;
    await signIn(CASHIER);
    expect(await changePin({ old: PIN, next: "8642", repeated: "8642" })).toMatchObject({
      ok: true,
    });
    expect([pinOf(CASHIER), pinOf(OWNER)]).toEqual(["8642", PIN]);
    expect(await changePin({ old: PIN, next: "7531", repeated: "7531" })).toMatchObject({
      ok: true,
    });
    expect([pinOf(CASHIER), pinOf(OWNER)]).toEqual(["8642", "7531"]);
    expect(await clockWithPin("8642", "in")).toEqual({ ok: true, name: CASHIER.name });
  });
});

const PIN_CHANGE = { old: PIN, next: "8642", repeated: "8642" };

test.each<[string, (user: PinHolder) => unknown]>([
  [
    "has changed the PIN on this device only",
    async () => {
      await signIn(CASHIER);
      backend.answerNext("POST qel/employee/update-pin", { drop: "before" });
      await changePin(PIN_CHANGE);
    },
  ],
  [
    "gets the old PIN back on another device",
    async (user) => {
      await signIn(CASHIER);
      await changePin(PIN_CHANGE);
      Object.assign(user, { pin: PIN, pinVersion: 3 });
    },
  ],
  [
    "gets the old PIN back on another device, before the till is bound again,",
    async (user) => {
      await signIn(CASHIER);
      await changePin(PIN_CHANGE);
      await signIn(CASHIER, PIN_CHANGE.next);
      bindDevice(backend);
      Object.assign(user, { pin: PIN, pinVersion: 3 });
    },
  ],
])("a cashier who %s isn't mistaken for the owner with the same PIN", async (_, prepare) => {
  await signIn(OWNER);
  await prepare(backend.merchant.staff.find(({ id }) => id === CASHIER.id) as PinHolder);
  await signIn(CASHIER);
  expect(getSession()?.approvedBy).toBeUndefined();
  expect(await clockWithPin(PIN, "in")).toEqual({ ok: true, name: CASHIER.name });
});

const checkPasswordFirst = () =>
  backend.answerNext("POST api/v1/auth/terminal-login", { body: { credentialOk: true } });

test.each<[string, () => unknown]>([
  ["", () => {}],
  [" if the backend checks the password first", checkPasswordFirst],
  [" after another device has taken the terminal over", () => bindDevice(backend)],
  [
    " after another device took over the terminal, if the backend checks the password first",
    () => {
      bindDevice(backend);
      checkPasswordFirst();
    },
  ],
  [
    " after an update and a new binding",
    async () => {
      await savePinHash(CASHIER.id, PIN_CHANGE.next);
      bindDevice(backend);
    },
  ],
])(
  "an owner with another PIN approves a cashier's sign-in%s, and the cashier keeps their own PIN",
  async (_, prepare) => {
    await signIn(OWNER);
    await changePin({ old: PIN, next: "7531", repeated: "7531" });
    await signIn(CASHIER);
    await changePin(PIN_CHANGE);
    await prepare();
    await signIn(CASHIER, "7531");
    expect(getSession()).toMatchObject({ userId: CASHIER.id, approvedBy: `owner:${OWNER.id}` });
    setServerEnv("prod");
    await signIn(CASHIER, PIN_CHANGE.next);
    expect(getSession()?.approvedBy).toBeUndefined();
  },
);

test.each<[string, (user: PinHolder) => unknown]>([
  ["is new", () => {}],
  [
    "was reset",
    async (user) => {
      await signIn(CASHIER);
      Object.assign(user, { pin: "8642", pinVersion: 2 });
    },
  ],
])("an owner's PIN isn't stored for a colleague whose own PIN %s", async (_, prepare) => {
  await signIn(OWNER);
  await changePin({ old: PIN, next: "7531", repeated: "7531" });
  const user = backend.merchant.staff.find(({ id }) => id === CASHIER.id) as PinHolder;
  await prepare(user);
  await signIn(CASHIER, "7531");
  expect(getSession()).toMatchObject({ userId: CASHIER.id, approvedBy: `owner:${OWNER.id}` });
  expect(await clockWithPin("7531", "in")).toEqual({ ok: true, name: OWNER.name });
  // The PIN that was reset doesn't work offline either.
  expect(verifyGrantPin(PIN)).toBe(false);
  expect(await clockWithPin("999999", "in")).toMatchObject({ ok: false });
  expect(await clockWithPin(user.pin, "in")).toEqual({ ok: true, name: CASHIER.name });
  disconnect();
  await signIn(CASHIER, user.pin);
  expect(getSession()?.approvedBy).toBeUndefined();
});

test("a PIN can't be changed if two signed-out colleagues have it", async () => {
  await signIn(OWNER);
  await signIn(CASHIER);
  await changePin(PIN_CHANGE);
  await exec("INSERT INTO ms_posuser (id, username) VALUES ('3', 'sekar')");
  await savePinHash("3", PIN);
  expect(await changePin({ old: PIN, next: "7531", repeated: "7531" })).toMatchObject({
    ok: false,
  });
  expect(await findPinOwner("7531")).toEqual({ ok: false });
});

test("a cashier whose first PIN is the one that the owner chose doesn't change the owner's PIN", async () => {
  const { staff } = backend.merchant;
  await signIn(OWNER);
  await changePin({ old: PIN, next: "7531", repeated: "7531" });
  for (const user of staff) user.pin = "7531";
  await signIn(CASHIER, "7531");
  await changePin({ old: "7531", next: "8642", repeated: "8642" });
  expect(staff.find(({ id }) => id === OWNER.id)?.pin).toBe("7531");
});

test("wrong PINs when clocking in don't lock out a cashier whose sign-in was approved by an owner", async () => {
  await signIn(OWNER);
  await changePin({ old: PIN, next: "7531", repeated: "7531" });
  const user = backend.merchant.staff.find(({ id }) => id === CASHIER.id) as PinHolder;
  Object.assign(user, { pin: "8642", pinVersion: 2 });
  await signIn(CASHIER, "7531");
  for (const pin of ["1111", "2222", "3333", "4444", "5555", "6666"]) {
    expect(await clockWithPin(pin, "in")).toMatchObject({ ok: false });
    // As if much time had passed: this device no longer counts the wrong PINs.
    for (const id of [OWNER.id, CASHIER.id, ADMIN_ID]) resetPinFailures(id);
  }
  await signIn(CASHIER, user.pin);
});

test("an owner who approved a cashier's sign-in can change her own PIN if the device knows his", async () => {
  await signIn(OWNER);
  await changePin({ old: PIN, next: "7531", repeated: "7531" });
  await signIn(CASHIER);
  await signIn(CASHIER, "7531");
  const change = { old: "7531", next: "8642", repeated: "8642" };
  expect(await changePin(change)).toMatchObject({ ok: true });
  expect(backend.merchant.staff.find(({ id }) => id === OWNER.id)?.pin).toBe("8642");
});

test("a cashier who gets a new PIN after an owner approved the sign-in clocks in with it", async () => {
  await signIn(OWNER);
  await changePin({ old: PIN, next: "7531", repeated: "7531" });
  await signIn(CASHIER);
  await signIn(CASHIER, "7531");
  const user = backend.merchant.staff.find(({ id }) => id === CASHIER.id) as PinHolder;
  Object.assign(user, { pin: "8642", pinVersion: 2 });
  expect(await clockWithPin("8642", "in")).toEqual({ ok: true, name: CASHIER.name });
});
