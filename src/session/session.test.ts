/*
 * Runs the session, terminal and grant modules together on storage that the tests can inspect,
 * slow down or make fail. Each `start` loads the modules anew, so a second call in a test acts as
 * a restart: what was only in memory is lost, and what was stored must be enough. Many of the
 * tested functions start storage work without waiting for it, so tests call `settle` before they
 * look at the storage or restart.
 */
import { unitStore } from "../platform/keyValue.unit";
import { unitSecrets } from "../platform/secureStore.unit";
import type { GrantStore } from "./grantStore";

/** Starts the app anew, with what is stored on the device. */
async function start() {
  // Drops the loaded modules with the state they hold. The `require` calls must come after it;
  // imports at the top would keep the first instances.
  jest.resetModules();
  const modules = {
    ...(require("./binding") as typeof import("./binding")),
    ...(require("./session") as typeof import("./session")),
    ...(require("./terminal") as typeof import("./terminal")),
    ...(require("./grants") as typeof import("./grants")),
    ...(require("./forcedEnd") as typeof import("./forcedEnd")),
  };
  await modules.hydrateTerminalState();
  // The first call starts reading the stored session and returns before that is done, hence the
  // wait after it.
  modules.getSession();
  await settle();
  return modules;
}

/**
 * Waits 20 ms for storage work whose promise isn't available. Tests that slow the storage down
 * need a longer wait.
 */
const settle = () => new Promise((resolve) => setTimeout(resolve, 20));
const stored = (key: string) => JSON.parse(unitStore.values.get(`tamboru.${key}`) ?? "null");

beforeEach(() => {
  unitStore.values.clear();
  // The tests share this object, so a setting left over from one of them would change the next.
  Object.assign(unitSecrets, {
    available: true,
    setMs: 0,
    deleteMs: 0,
    maxLength: 2048,
    failures: 0,
  });
  unitSecrets.values.clear();
});

const device = "0123456789abcdef";
/**
 * The binding test relies on these raw values: it expects the id and tag without spaces, the tag
 * in lower case, and "retail" stored as "PRODUCT".
 */
const terminal = {
  terminalId: " 7 ",
  terminalCode: "K01",
  branchId: "12",
  branchName: "Cabang Uji",
  deviceId: device,
  tag: " Kasir ",
  merchantType: "retail",
};

test("a session survives a restart; its tokens are only in the secure storage", async () => {
  const first = await start();
  first.saveSession({ userId: "12", username: "budi", authToken: "a1", refreshToken: "r1" });
  await settle();
  // Searches the values of all keys, so a token that is stored under an unexpected key is found as
  // well.
  expect([...unitStore.values.values()].join()).not.toMatch(/a1|r1/);
  expect((await start()).getSession()).toMatchObject({ username: "budi", authToken: "a1" });

  unitSecrets.available = false;
  unitSecrets.values.clear();
  const restored = (await start()).getSession();
  expect(restored).toMatchObject({ username: "budi", role: "Merchant Staff" });
  expect(restored?.authToken).toBeUndefined();
});

test("the user stays signed in if the keystore fails briefly at the start", async () => {
  (await start()).saveSession({ username: "budi", authToken: "a1", refreshToken: "r1" });
  await settle();
  // Set after the sign-in has been stored, so only the next start meets the failures.
  unitSecrets.failures = 2;
  const { getRefreshToken, getSession } = await start();
  // If the session has no refresh token yet, this reads the token store itself.
  expect(await getRefreshToken()).toBe("r1");
  await settle();
  expect(getSession()?.authToken).toBe("a1");
});

test("a token that the device can't store doesn't leave a former user's token behind", async () => {
  // An earlier version has stored this token.
  unitStore.values.set("tamboru.session.authToken", "old");
  const first = await start();
  first.saveSession({ username: "a", authToken: "short" });
  // With 3000 characters, the token exceeds the `maxLength` of 2048. The session of "b" must then
  // come back without a token, not with "short" or "old".
  first.saveSession({ username: "b", authToken: "x".repeat(3000) });
  await settle();
  const session = (await start()).getSession();
  expect(session?.username).toBe("b");
  expect(session?.authToken).toBeUndefined();
});

test("a sign-out right after a sign-in wins, even if storing is slow", async () => {
  // A delete takes 5 ms and a write 50 ms. A delete that didn't wait for the write before it would
  // finish first, and the token would reappear.
  Object.assign(unitSecrets, { setMs: 50, deleteMs: 5 });
  const { saveSession, logout } = await start();
  saveSession({ username: "budi", userId: "12", authToken: "a1", refreshToken: "r1" });
  logout();
  // Long enough even if both tokens are written and deleted one after the other: 2 × (50 + 5) =
  // 110 ms.
  await new Promise((resolve) => setTimeout(resolve, 150));
  expect([...unitSecrets.values.keys()]).toEqual([]);
  expect(stored("session.current")).toBeNull();
  expect(stored("session.pendingRevoke")).toEqual({
    userId: "12",
    markedAt: expect.any(String),
    reason: "logout",
  });
});

test("tokens that an earlier version stored with the session move to the secure storage", async () => {
  const record = { username: "budi", authToken: "a1", refreshToken: "r1" };
  unitStore.values.set("tamboru.session.current", JSON.stringify(record));
  expect((await start()).getSession()?.authToken).toBe("a1");
  expect([...unitSecrets.values.values()]).toEqual(["a1", "r1"]);
  // Reading the record has added the role, and writing it again has dropped the tokens.
  expect(stored("session.current")).toEqual({ username: "budi", role: "Merchant Staff" });
});

// A match of either the id or the user name is enough, so the first row passes despite its other
// id. Tokens that name nobody pass too, while a token of spaces counts as missing.
test.each([
  [{ userId: "99", username: "budi" }, true],
  [{ userId: "99" }, false],
  [{}, true],
  [{ accessToken: " " }, false],
])("renewed tokens for %j are applied only to the same user's session", async (tokens, applied) => {
  const { saveSession, applyRefreshedTokens } = await start();
  saveSession({ userId: "12", username: "budi", authToken: "old" });
  const result = applyRefreshedTokens({ accessToken: "new", refreshToken: "r2", ...tokens });
  expect(result).toBe(applied);
});

test("binding the device to a terminal signs the user out and stores the binding", async () => {
  const { adoptTerminalBinding, saveSession, getSession, getTerminal } = await start();
  saveSession({ username: "budi" });
  // A refused binding must throw before it signs the user out, so the session is still expected
  // afterwards.
  expect(() => adoptTerminalBinding({ ...terminal, tag: "DISPLAY" })).toThrow(
    "[session] adoptTerminalBinding: tag terminal tak dikenal",
  );
  expect(getSession()?.username).toBe("budi");

  adoptTerminalBinding(terminal);
  await settle();
  expect(getSession()).toBeNull();
  // No `merchantName` was given, so the branch name takes its place.
  expect(stored("terminal.binding")).toEqual({
    terminalId: "7",
    terminalCode: "K01",
    branchId: "12",
    branchName: "Cabang Uji",
    merchantName: "Cabang Uji",
    merchantType: "PRODUCT",
    tag: "kasir",
    deviceId: device,
    boundAt: expect.any(String),
  });
  const expectedTerminal = {
    terminalCode: "K01",
    branchId: "12",
    branchName: "Cabang Uji",
    tag: "kasir",
    terminalIdBe: "7",
  };
  expect(getTerminal()).toEqual(expectedTerminal);
  const restarted = await start();
  expect([restarted.getTerminal(), restarted.getBranchId()]).toEqual([expectedTerminal, "12"]);
});

const claimed = { terminalCode: "K01", branchId: "12", branchName: "Cabang Uji" };
/**
 * Unlike `claimed`, this has a terminal id, so `getBinding` is expected to return a binding for
 * it.
 */
const copied = { ...claimed, terminalId: "7", terminalName: "K01", tag: "kasir", boundAt: "2026" };

test.each([
  [
    "a copy of the binding",
    "terminal.binding.v1",
    copied,
    { terminalId: "7", merchantName: "Cabang Uji" },
  ],
  ["a terminal that was only claimed by its code", "server.terminal", claimed, null],
])("%s, stored by an earlier version, is still used", async (_, key, storedValue, bound) => {
  // The copy under the other key is empty, as on a device that has left its branch.
  unitStore.values.set("tamboru.terminal.binding.v1", "");
  // In the first row, this is the key that was just emptied, so the copy replaces the empty text.
  // In the second row, the empty text stays beside the claimed terminal.
  unitStore.values.set(`tamboru.${key}`, JSON.stringify(storedValue));
  const { getTerminal, getBinding, exitBranchAll } = await start();
  expect(getTerminal()).toMatchObject(claimed);
  // For the claimed terminal, `bound` is null and `&&` passes it on, so the result must be null
  // itself.
  expect(getBinding()).toEqual(bound && expect.objectContaining(bound));

  // Leaving the branch must also cover the old forms, or the next start would read them and bring
  // the terminal back.
  exitBranchAll();
  await settle();
  expect((await start()).getTerminal().terminalCode).toBe("");
});

describe("on a bound terminal", () => {
  const ids = (userId: string) => ({ userId, terminalId: "7", deviceId: device });

  async function startBound() {
    const modules = await start();
    // Has to come before `saveSession`, because binding the device signs the user out.
    modules.adoptTerminalBinding(terminal);
    for (const userId of ["15", "12"]) {
      modules.saveGrant(modules.buildGrant({ ...ids(userId), staffPin: "482913" }));
    }
    modules.saveSession({ userId: "12", username: "budi" });
    return modules;
  }

  test("a kick ends the session and the offline grant of the named user only", async () => {
    const { revokeKickedSession, getSession, isGrantValid } = await startBound();
    expect(revokeKickedSession("99")).toBe(false);
    expect(getSession()).not.toBeNull();
    // The user name serves as well as the id: "budi" ends the session and the grant of user 12,
    // while user 15 keeps theirs.
    expect(revokeKickedSession("budi")).toBe(true);
    expect(getSession()).toBeNull();
    expect([isGrantValid("12", "7"), isGrantValid("15", "7")]).toEqual([false, true]);
    await settle();
    expect(stored("session.grant")).not.toHaveProperty("active");
    expect(stored("session.pendingRevoke")).toMatchObject({ userId: "12", reason: "kicked" });
  });

  test("a grant is valid for its number of days, or for fewer if the merchant has reduced it", async () => {
    const { describeGrantProblem, verifyGrantPin, saveGrant, buildGrant } = await startBound();
    expect(describeGrantProblem("12", "7")).toBeNull();
    expect(describeGrantProblem("12", "8")).toBe("no-grant");
    // An empty third argument differs from a missing one: the same call without it finds no
    // problem.
    expect(describeGrantProblem("12", "7", "")).toBe("grant-mismatch");
    expect([verifyGrantPin("482913"), verifyGrantPin("111111", ids("12"))]).toEqual([true, false]);

    const grantedAt = new Date(Date.now() - 8 * 86_400_000).toISOString();
    const expiresAt = new Date(Date.now() + 5 * 86_400_000).toISOString();
    // `expiresAt` comes after the spread to replace the computed one. The grant is eight days old
    // but dated to last five more, so only the limit on its age can make it expire.
    saveGrant({ ...buildGrant({ ...ids("12"), staffPin: "1", grantedAt }), expiresAt });
    expect(describeGrantProblem("12", "7")).toBe("grant-expired");
  });

  test("grants survive a restart; their PIN hashes are only in the secure storage", async () => {
    const { getGrant } = await startBound();
    const { hash = "" } = getGrant(ids("15"))?.staffPinHash ?? {};
    await settle();
    expect([...unitStore.values.values()].join()).not.toContain(hash);
    const { verifyGrantPin, clearGrant } = await start();
    expect(verifyGrantPin("482913", ids("15"))).toBe(true);
    // Without arguments, this must also remove the hash of user 15, which this start has only read
    // from storage.
    clearGrant();
    await settle();
    expect([...unitSecrets.values.values()].join()).not.toContain(hash);
  });

  test("a device without secure storage keeps its grants, too", async () => {
    // Set before the first grant is saved, so the secure storage never receives any of the hashes.
    unitSecrets.available = false;
    await startBound();
    await settle();
    expect((await start()).verifyGrantPin("482913", ids("15"))).toBe(true);
  });

  test("no grant is lost if the keystore fails for a while", async () => {
    await startBound();
    await settle();
    unitSecrets.failures = Number.POSITIVE_INFINITY;
    const { isGrantValid, clearGrantsOfUser, hydrateTerminalState } = await start();
    // The grant can't be read at this point, which isn't the same as being gone: it is valid again
    // below.
    expect(isGrantValid("15", "7")).toBe(false);
    // Asked for while the grants are unreadable, so it has to take effect later. Once the keystore
    // works, user 12 must have no valid grant, although the stored one was never read before.
    clearGrantsOfUser("12");
    await hydrateTerminalState();
    unitSecrets.failures = 0;
    await hydrateTerminalState();
    expect([isGrantValid("15", "7"), isGrantValid("12", "7")]).toEqual([true, false]);
    await settle();
    expect((await start()).verifyGrantPin("482913", ids("15"))).toBe(true);
  });

  test("a device with a broken keystore stores new grants", async () => {
    await startBound();
    await settle();
    // The old grants are already stored by now, so they exist but can't be read after the next
    // start.
    unitSecrets.failures = Number.POSITIVE_INFINITY;
    const { getGrant, saveGrant, buildGrant } = await start();
    // The new grant is saved while the old ones are being read.
    getGrant();
    saveGrant(buildGrant({ ...ids("12"), staffPin: "5566" }));
    await settle();
    const { verifyGrantPin, isGrantValid } = await start();
    // The keystore still fails here, so the new hash must have been kept in some other way. The
    // old grant of user 15 stays unusable.
    expect([verifyGrantPin("5566", ids("12")), isGrantValid("15", "7")]).toEqual([true, false]);
  });

  // Each function turns present grants into an older stored form: the active grant alone, or the
  // whole store with the hashes still inside.
  test.each([
    ["a single grant", ({ grants, active }: GrantStore) => grants[active ?? ""]],
    ["grants with their hashes", (store: GrantStore) => ({ v: 1, ...store })],
  ])(
    "%s from an earlier version can still be used, and are stored in the present form",
    async (_, toOldForm) => {
      const { getGrant, grantKeyOf } = await startBound();
      await settle();
      const [grant, active] = [getGrant(ids("12")), grantKeyOf(ids("12"))];
      const before = toOldForm({ grants: grant ? { [active]: grant } : {}, active });
      unitStore.values.set("tamboru.session.grant", JSON.stringify(before));
      // Leaves the old text as the only source of the hash, so the PIN check can succeed only by
      // reading it from there.
      unitSecrets.values.clear();
      expect((await start()).verifyGrantPin("482913", ids("12"))).toBe(true);
      await settle();
      expect(stored("session.grant")).toMatchObject({ v: 1, active });
      expect([...unitStore.values.values()].join()).not.toContain(grant?.staffPinHash.hash);
      // The stored text no longer holds the hash, so this start shows that the converted form is
      // complete by itself.
      expect((await start()).verifyGrantPin("482913", ids("12"))).toBe(true);
    },
  );
});
