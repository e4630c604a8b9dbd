/*
 * Runs the two steps of a staff sign-in, password then PIN, against a demo backend and checks the
 * outcome, the session and what stays stored on the device. `submitPassword` leaves a pending
 * sign-in behind, and `submitStaffPin` takes its stage, so a PIN can be entered only after a
 * password. Tests go offline by closing the backend, by dropping its answers or by switching to an
 * environment without a server. Scripted answers are queued before the step that uses them up.
 */
import type { DemoBackend } from "../../../demo/backend";
import { bindDevice, connectDevice, DEVICE_ID } from "../../../tests/unit/device";
import { waitUntil } from "../../../tests/unit/stoppedTime";
import { run } from "../../base/db/database";
import { setLang } from "../../base/i18n/language";
import { secureStore } from "../../platform/secureStore.unit";
import { buildGrant, clearGrant, getGrant, saveGrant, verifyGrantPin } from "../../session/grants";
import { verifyPinHash } from "../../session/pinHash";
import { peekPostLoginRoute } from "../../session/postLoginRoute";
import { setServerEnv } from "../../session/server";
import { getSession, logout } from "../../session/session";
import { seedIfEmpty } from "../../sync/seed/seedIfEmpty";
import { verifyAttendancePin } from "../pins/attendancePin";
import { changePin } from "../pins/changePin";
import { clearPinChangeRequired } from "../pins/pinChangeRequired";
import { loadPinRecord, removePinHash, savePinHash } from "../pins/pinRecords";
import { onSignedIn } from "./completeSignIn";
import { type PasswordOutcome, submitPassword } from "./passwordStage";
import { getPendingSignIn } from "./pendingPin";
import type { PinOutcome } from "./pinOutcome";
import { submitStaffPin } from "./pinStage";

const LOGIN = "POST api/v1/auth/terminal-login";
const PIN_VERIFY = "POST api/v1/terminals/{id}/pin-verify";
/**
 * The three values that identify a grant. The terminal is the one that sessions on the connected
 * demo device report, so grants built from these ids are found at sign-in.
 */
const ids = (userId: string) => ({ userId, terminalId: "11", deviceId: DEVICE_ID });

let backend: DemoBackend;

beforeAll(() => seedIfEmpty());
beforeEach(async () => {
  setLang("en");
  backend = await connectDevice();
  bindDevice(backend);
  // A grant left by an earlier test would let its user sign in offline. The nested `beforeEach`
  // below runs after this one, so the grant it stores survives.
  clearGrant();
});
// Needs a backend that is still open. Tests that close theirs to go offline therefore connect a
// new one as their last step.
afterEach(() => backend.close());

/**
 * The default password is wrong for the demo users, but its four characters pass the length check;
 * three are too short. It suffices offline, where the PIN decides.
 */
const enterPassword = (username: string, password = "xxxx"): Promise<PasswordOutcome> =>
  submitPassword({ username, password, terminalPin: "" }, new AbortController().signal);

/**
 * Looks up the pending sign-in at each call. It stays after a refusal, so a test can try several
 * PINs after one password. After a successful sign-in it is gone, and another call throws.
 */
async function enterPin(pin: string, signal?: AbortSignal): Promise<PinOutcome> {
  const pending = getPendingSignIn();
  if (!pending) throw new Error("No sign-in waits for its PIN.");
  return submitStaffPin(pending.stage, pin, signal);
}

/**
 * The exact text matters: it tells a wrong PIN from a lock or a missing server connection, which
 * are also of the kind "refused".
 */
const wrongPin = { kind: "refused", text: "Wrong PIN, try again." };
const done = { kind: "done" };

/** Stores a user as if they had signed in on this terminal before. */
async function storeKnownUser(userId: string, username: string, staffPin: string, role = "staff") {
  // Replaces the row, because the same id may already be in the table. `role` matters for the
  // tests in which an owner approves a colleague.
  await run("INSERT OR REPLACE INTO ms_posuser (id, username, role) VALUES (?, ?, ?)", [
    userId,
    username,
    role,
  ]);
  // The PIN goes into two places: the user's own PIN record and the grant. Tests that need only
  // one of them remove or build it separately.
  await savePinHash(userId, staffPin);
  saveGrant(buildGrant({ ...ids(userId), staffPin }));
}

test("a user who has signed in online can sign in offline, even with the name of a built-in account", async () => {
  const [bima] = backend.merchant.staff.filter(({ username }) => username === "bima");
  // Gives an existing demo user a new id and user name but keeps the password, PIN and full name.
  // So the session must show id 15 with the old full name.
  if (bima) Object.assign(bima, { id: "15", username: "kasir" });
  expect(await enterPassword(" kasir ", "tubruk-2")).toEqual({ kind: "pin", online: true });
  expect(await enterPin("222333")).toEqual(done);
  expect(getPendingSignIn()).toBeNull();
  expect(getSession()).toMatchObject({ userId: "15", name: "Bima Prasetyo", terminalId: "11" });
  expect(getSession()?.authToken).toBeTruthy();

  logout();
  await backend.close();
  // Other capitals and a wrong password are fine here: offline, the user is found by name
  // regardless of case, and the stored PIN decides.
  expect(await enterPassword("KASIR")).toEqual({ kind: "pin", online: false });
  expect(await enterPin("222333")).toEqual(done);
  // The user name is kept as typed, while the id and full name come from the earlier online
  // sign-in.
  const expectedSession = { userId: "15", username: "KASIR", name: "Bima Prasetyo", offline: true };
  expect(getSession()).toMatchObject(expectedSession);
  expect(getSession()?.authToken).toBeUndefined();
  backend = await connectDevice();
});

test("a changed PIN also works offline, and the old one no longer works anywhere", async () => {
  await enterPassword("sekar", "gayo-4");
  await enterPin("444555");
  const next = "7195";
  // Needs the session from the sign-in above. The new PIN must reach both the backend and the
  // device: the first is checked next, the second after the backend is closed.
  expect(await changePin({ old: "444555", next, repeated: next })).toEqual({
    ok: true,
    message: "att_pin_changed_ok",
  });
  expect(backend.merchant.staff.find(({ username }) => username === "sekar")?.pin).toBe(next);
  logout();
  await backend.close();
  await enterPassword("sekar");
  expect(await enterPin("444555")).toEqual(wrongPin);
  expect(await enterPin(next)).toEqual(done);
  backend = await connectDevice();
});

// Guards against finding the user to change by the PIN alone. The colleague with id 0 would then
// be found first and get 8642, while the signed-in user kept the old PIN.
test("if two users have the same first PIN, each changes only their own", async () => {
  await enterPassword("sekar", "gayo-4");
  const { pin = "" } = backend.merchant.staff.find(({ username }) => username === "sekar") ?? {};
  await enterPin(pin);
  // The colleague comes first in the staff list.
  await run("INSERT INTO ms_posuser (rowid, id, username) VALUES (-1, '0', 'colleague')");
  await savePinHash("0", pin);
  expect(await changePin({ old: pin, next: "8642", repeated: "8642" })).toMatchObject({ ok: true });
  expect(await verifyAttendancePin(pin)).toEqual({ ok: true, userId: "0" });
  expect(await verifyAttendancePin("8642")).toEqual({ ok: true, userId: getSession()?.userId });
  // Removes the colleague again, so that later tests don't find this user first in the staff list.
  await run("DELETE FROM ms_posuser WHERE id = '0'");
  logout();
});

test("a user who signs in with an e-mail address can also do so offline", async () => {
  await enterPassword("bima@example.com", "tubruk-2");
  expect(await enterPin("222333")).toEqual(done);
  logout();
  const profileRequests = () =>
    backend.requests.filter(({ path }) => path === "api/merchant/profile").length;
  // One request for the branch's currency, and one for its time zone.
  await waitUntil(() => profileRequests() === 2);
  // Dropping answers instead of closing the backend keeps its request list, so a request sent by
  // the offline session would still be counted below.
  backend.answerAlways("*", { drop: "before" });
  expect(await enterPassword("BIMA@example.com ")).toEqual({ kind: "pin", online: false });
  expect(await enterPin("222333")).toEqual(done);
  // An offline session sends no requests: the backend would refuse them and end the session.
  expect(profileRequests()).toBe(2);
});

// A user without a stored PIN gets whichever PIN is typed first. A failed read must not look like
// that case, or 999999 would be accepted and replace 222333.
test("a stored PIN that can't be read for a moment isn't replaced by another one", async () => {
  await storeKnownUser("2", "bima", "222333");
  await enterPassword("bima", "tubruk-2");
  backend.answerAlways(PIN_VERIFY, { status: 400, body: { error: "USER_PIN_NOT_SET" } });
  // Only the next read fails. The check at the end can therefore read the record again.
  jest.spyOn(secureStore, "get").mockRejectedValueOnce(new Error("locked"));
  expect(await enterPin("999999")).toMatchObject({ kind: "refused" });
  jest.restoreAllMocks();
  expect(verifyPinHash("222333", await loadPinRecord("2"))).toBe(true);
});

test("wrong PINs are counted on the device if the network fails between the attempts", async () => {
  await storeKnownUser("2", "bima", "222333");
  await enterPassword("bima", "tubruk-2");
  backend.answerAlways(PIN_VERIFY, { drop: "before" });
  // The password step was online, but each PIN request is lost, so the device checks the PIN and
  // counts the failures itself. After five, even the right PIN is refused.
  for (let tries = 1; tries <= 5; tries += 1) await enterPin("999999");
  expect(await enterPin("222333")).toMatchObject({ text: expect.stringContaining("Too many") });
  // Moves the clock just past the lock, which lasts 60 seconds.
  jest.spyOn(Date, "now").mockReturnValue(Date.now() + 61_000);
  expect(await enterPin("222333")).toEqual(done);
  jest.restoreAllMocks();
});

describe("on a device without a server", () => {
  beforeEach(async () => {
    // Takes the device off the server while the demo backend keeps running, which lets a test
    // prove that no request was sent.
    setServerEnv("prod");
    await storeKnownUser("u-admin", "admin", "1234", "Merchant Owner");
    await clearPinChangeRequired("u-admin");
  });
  afterEach(() => jest.useRealTimers());

  test("the owner signs in with the PIN alone", async () => {
    expect(await enterPassword("ADMIN", "abc")).toEqual({ kind: "tooShort" });
    await enterPassword("ADMIN");
    expect(await enterPin("1234")).toEqual(done);
    // The owner approves their own sign-in, so `approvedBy` holds the same id as `userId`. The
    // role is "Merchant Staff" although the stored row says "Merchant Owner".
    expect(getSession()).toMatchObject({
      userId: "u-admin",
      username: "ADMIN",
      name: "ADMIN",
      role: "Merchant Staff",
      branchId: "B001",
      outlet: "Kopi Lembayung Kemang",
      cash: 0,
      approvedBy: "owner:u-admin",
    });
    expect(backend.requests).toEqual([]);
  });

  test("five wrong PINs lock the user for a minute, even if the form is opened again", async () => {
    // Stops the clock at 0 but leaves the listed timer functions real, because the asynchronous
    // work of a sign-in would otherwise wait forever.
    jest.useFakeTimers({
      now: 0,
      doNotFake: ["setTimeout", "clearTimeout", "setImmediate", "nextTick", "queueMicrotask"],
    });
    const locked = (seconds: number) => ({
      kind: "refused",
      text: `Too many attempts. Try again in ${seconds}s.`,
    });
    // Each attempt starts again with the password, so the count must belong to the user and not to
    // the pending sign-in. The fifth failure already shows the lock.
    for (let tries = 1; tries <= 5; tries += 1) {
      await enterPassword("admin");
      expect(await enterPin("9999")).toEqual(tries < 5 ? wrongPin : locked(60));
    }
    // Half a second is left of the 60, and the message rounds it up to 1. At exactly 60,000 ms the
    // lock is over.
    jest.setSystemTime(59_500);
    await enterPassword("admin");
    expect(await enterPin("1234")).toEqual(locked(1));
    jest.setSystemTime(60_000);
    expect(await enterPin("1234")).toEqual(done);
  });

  test("an expired or missing grant allows no sign-in", async () => {
    const grant = getGrant(ids("u-admin"));
    // An expired grant and a missing one give different outcomes, but both stop the user at the
    // password, before any PIN is asked for.
    if (grant) saveGrant({ ...grant, expiresAt: "2020-01-01T00:00:00Z" });
    expect(await enterPassword("admin")).toEqual({ kind: "blocked", block: "grant-expired" });
    clearGrant();
    expect(await enterPassword("admin")).toEqual({
      kind: "refused",
      text: "Server connection required, connect first. (7-day grant)",
    });
  });
});

test.each(["offline", "online"])(
  "an owner's PIN approves a colleague's sign-in %s, but only once",
  async (connection) => {
    await storeKnownUser("2", "bima", "482913");
    await storeKnownUser("u-9", "sari", "909090", "owner");
    // Both ways leave the decision to the device: offline there is no answer, and online
    // `USER_PIN_NOT_SET` counts as undecided.
    if (connection === "offline") setServerEnv("prod");
    else backend.answerNext(PIN_VERIFY, { status: 400, body: { error: "USER_PIN_NOT_SET" } });
    await enterPassword("bima", "tubruk-2");
    expect(await enterPin("909090")).toEqual(done);
    expect(getSession()).toMatchObject({ userId: "2", approvedBy: "owner:u-9" });
    const record = await loadPinRecord("2");
    // Returns whether a PIN fits the user's PIN record and whether it fits the grant. The owner's
    // PIN must fit neither, or it would work as the colleague's own PIN from then on.
    const opens = (pin: string) => [verifyPinHash(pin, record), verifyGrantPin(pin, ids("2"))];
    expect([opens("482913"), opens("909090")]).toEqual([
      [true, true],
      [false, false],
    ]);
  },
);

test("the backend's refusal counts whatever its status, and each wrong PIN is sent only once", async () => {
  await removePinHash("2");
  await enterPassword("bima", "tubruk-2");
  expect(await enterPin("999999")).toMatchObject({ kind: "refused" });
  // These answers come with a success status, yet each is a refusal. 222333 is the right PIN, so
  // only the body can cause it.
  const refusals = [
    { data: { verified: false } },
    { success: false },
    { success: false, data: null },
  ];
  for (const body of refusals) {
    backend.answerNext(PIN_VERIFY, { body });
    expect(await enterPin("222333")).toEqual(wrongPin);
  }
  // One request for 999999 and one for each of the three scripted refusals. A fifth would mean
  // that a refused PIN was sent again.
  expect(backend.requests.filter(({ path }) => path.endsWith("/pin-verify"))).toHaveLength(4);
  expect(getSession()).toBeNull();
  expect([await loadPinRecord("2"), getGrant(ids("2"))]).toEqual([null, null]);
});

test.each([503, 404, 429])(
  "the device checks the PIN if the backend answers with status %d",
  async (status) => {
    backend.answerAlways(PIN_VERIFY, { status, body: { success: false, error: "TROUBLE" } });
    await removePinHash("2");
    await enterPassword("bima", "tubruk-2");
    expect(await enterPin("222333")).toMatchObject({
      text: "Server connection required, connect first. (7-day grant)",
    });
    // Until now the device had neither a PIN nor a grant to compare with. The grant alone is
    // enough to refuse 999999 and accept 222333.
    saveGrant(buildGrant({ ...ids("2"), staffPin: "222333" }));
    expect(await enterPin("999999")).toEqual(wrongPin);
    expect(await enterPin("222333")).toEqual(done);
  },
);

test("right PINs of new users don't lock anybody", async () => {
  await storeKnownUser("u-9", "sari", "909090", "owner");
  for (let newcomer = 1; newcomer <= 5; newcomer += 1) {
    // A successful sign-in stores the PIN, so it is removed in each round to make the user new
    // again. Five rounds reach the limit for wrong PINs, if right ones were counted against the
    // owner.
    await removePinHash("2");
    await enterPassword("bima", "tubruk-2");
    expect(await enterPin("222333")).toEqual(done);
    logout();
  }
  expect(await verifyAttendancePin("909090")).toEqual({ ok: true, userId: "u-9" });
});

test("the terminal's PIN is sent again with the request after the staff PIN", async () => {
  // Confirms the password without opening a session, so a second login request must follow the
  // PIN. Both must carry the terminal's PIN, without the typed spaces.
  backend.answerNext(LOGIN, { body: { credentialOk: true } });
  const form = { username: "bima", password: "tubruk-2", terminalPin: " 246810 " };
  await submitPassword(form, new AbortController().signal);
  expect(await enterPin("222333")).toEqual(done);
  const logins = backend.requests.filter(({ path }) => path.endsWith("/terminal-login"));
  expect(logins.map(({ body }) => body)).toEqual(
    Array(2).fill(expect.objectContaining({ terminalPin: "246810" })),
  );
});

test("a user who closes the PIN dialog meanwhile isn't signed in", async () => {
  await enterPassword("bima", "tubruk-2");
  // The backend accepts the PIN, but 50 ms late, so the dialog is closed while the answer is still
  // on its way.
  backend.answerNext(PIN_VERIFY, { body: { data: { verified: true } }, delayMs: 50 });
  const leaving = new AbortController();
  const entering = enterPin("222333", leaving.signal);
  leaving.abort();
  await entering;
  expect(getSession()).toBeNull();
});

test("a user who takes over a colleague's terminal is signed in only after confirming it", async () => {
  const authToken = backend.signIn("bima").accessToken;
  const answer = { userId: 2, authToken, tookOver: { kickedUserId: "3" } };
  // Answers are used in the order they are queued: the first login only confirms the password, and
  // the one after the PIN reports the takeover.
  backend.answerNext(LOGIN, { body: { credentialOk: true } });
  backend.answerNext(LOGIN, { body: answer });
  backend.answerNext(PIN_VERIFY, { body: { data: { verified: true } } });
  await enterPassword("bima", "tubruk-2");
  const outcome = await enterPin("222333");
  expect(outcome).toMatchObject({ kind: "takeover", kickedUserId: "3" });
  expect(getSession()).toBeNull();
  // `confirm` exists only on a takeover. With another outcome the expression is false and the test
  // fails.
  expect(outcome.kind === "takeover" && (await outcome.confirm())).toEqual(done);
  expect(getSession()?.userId).toBe("2");
});

test.each([
  ["opens for the user who needs it", () => {}, "Shift"],
  ["doesn't open for the next user", logout, null],
])("the shift screen %s", async (_, onceInside, route) => {
  // The delay gives `onceInside` time to sign the user out before the answer arrives. A late
  // answer must not leave a route for whoever signs in next.
  const needsCash = { body: { data: { needsCash: true } }, delayMs: 50 };
  backend.answerNext("GET api/v1/terminals/{id}/readiness", needsCash);
  await enterPassword("bima", "tubruk-2");
  const stop = onSignedIn(onceInside);
  expect(await enterPin("222333")).toEqual(done);
  stop();
  expect(peekPostLoginRoute()).toBe(route);
});

test("wrong PINs at several colleagues' sign-ins also count as attempts at the owner's PIN", async () => {
  setServerEnv("prod");
  await storeKnownUser("u-9", "sari", "909090", "owner");
  for (const [userId, username] of [
    ["2", "bima"],
    ["3", "sekar"],
  ] as const) {
    await storeKnownUser(userId, username, "482913");
    await enterPassword(username);
    // Three failures for each colleague stay below the limit of five, but the owner's PIN was
    // tried six times. So 909090 is refused at first, with the usual wrong-PIN text, and works
    // after a minute.
    for (const pin of ["111111", "222222", "333333"]) expect(await enterPin(pin)).toEqual(wrongPin);
  }
  expect(await enterPin("909090")).toEqual(wrongPin);
  jest.spyOn(Date, "now").mockReturnValue(Date.now() + 61_000);
  expect(await enterPin("909090")).toEqual(done);
  jest.restoreAllMocks();
});
