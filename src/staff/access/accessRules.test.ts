import { exec, initDb } from "../../base/db/database";
import { setMaxOfflineGrantDays } from "../../session/grantPolicy";
import { buildGrant, clearGrant, saveGrant } from "../../session/grants";
import { saveSession } from "../../session/session";
import { adoptTerminalBinding, exitBranchAll } from "../../session/terminal";
import { requireAccess, requireEscalationAccess } from "./accessRules";
import { requireTerminalAccess } from "./terminalAccess";

const deviceId = "0123456789abcdef";

function bindTerminal(): void {
  const branch = { branchId: "12", branchName: "Cabang Uji" };
  adoptTerminalBinding({ terminalId: "7", terminalCode: "K01", ...branch, deviceId, tag: "kasir" });
}

function storeGrant(userId: string, expiresAt?: string): void {
  const made = buildGrant({ userId, terminalId: "7", deviceId, staffPin: "482913" });
  saveGrant(expiresAt ? { ...made, expiresAt } : made);
}

beforeAll(initDb);
beforeEach(async () => {
  jest.spyOn(console, "warn").mockImplementation();
  exitBranchAll();
  setMaxOfflineGrantDays(7);
  await exec(`
    DELETE FROM ms_posuser;
    INSERT INTO ms_posuser (id, username, role) VALUES
      ('o1', 'ratna', ' ADMIN '), ('s1', 'budi', 'kasir'), ('m1', 'maya', 'manager'),
      ('budi', 'other', 'owner'), ('n1', 'nina', NULL);
    DELETE FROM ms_posuseraccess;
    INSERT INTO ms_posuseraccess (userId, accessKey, flagAllow) VALUES
      ('Merchant Owner', '*', 1),
      ('Merchant Staff', 'settings.edit', 0), ('Merchant Staff', 'sale.refund', 1),
      ('s1', 'order.void', 0), ('s1', '*', 1),
      ('m1', 'order.void', NULL), ('', 'order.void', 1)`);
});
afterEach(() => jest.restoreAllMocks());

test.each([
  ["o1", "order.void", true, "role-wildcard-allow"],
  ["ratna", "order.void", true, "role-wildcard-allow"],
  ["s1", "order.void", false, "explicit-deny"],
  ["s1", "settings.edit", true, "wildcard-allow"],
  ["m1", "order.void", false, "default-deny"],
  ["m1", "petty.approve", true, "default-allow"],
  ["n1", "order.cancel", false, "default-deny"],
  ["nobody", "sale.refund", false, "default-deny"],
  ["", "order.void", false, "default-deny"],
  // "budi" is the id of one user and the name of another. The id counts first.
  ["budi", "settings.edit", true, "role-wildcard-allow"],
])("whether %s may %s: %s, %s", async (userId, key, ok, reason) => {
  expect(await requireAccess(userId, key)).toEqual({ ok, reason });
});

test("a rule for the user's role decides if there is none for the user", async () => {
  await exec("DELETE FROM ms_posuseraccess WHERE userId = 's1'");
  const reasons = ["settings.edit", "sale.refund", "order.void"].map(
    async (key) => (await requireAccess("s1", key)).reason,
  );
  expect(await Promise.all(reasons)).toEqual(["role-deny", "role-allow", "default-deny"]);
});

test("an approver needs a bound terminal, but no grant of their own", async () => {
  const checkApproval = async (userId: string) =>
    (await requireEscalationAccess(userId, "order.void")).reason;
  expect(await checkApproval("o1")).toBe("terminal-unbound");
  bindTerminal();
  expect([await checkApproval("o1"), await checkApproval(" ")]).toEqual([
    "role-wildcard-allow",
    "missing-identity",
  ]);
});

test("without the database, only actions that aren't sensitive are allowed, and no approval counts", async () => {
  await exec("ALTER TABLE ms_posuseraccess RENAME TO gone");
  const dbUnready = (ok: boolean) => ({ ok, reason: "db-unready" });
  try {
    expect(await requireAccess("o1", "order.void")).toEqual(dbUnready(false));
    expect(await requireAccess("o1", "petty.approve")).toEqual(dbUnready(true));
    bindTerminal();
    expect(await requireEscalationAccess("o1", "petty.approve")).toEqual(dbUnready(false));
  } finally {
    await exec("ALTER TABLE gone RENAME TO ms_posuseraccess");
  }
});

describe("the grant that a sign-in leaves", () => {
  const past = new Date(Date.now() - 1000).toISOString();
  const checkAccess = async (userId: string) => (await requireAccess(userId, "order.void")).reason;

  test("must exist and be valid before any rule counts", async () => {
    bindTerminal();
    expect(await checkAccess("o1")).toBe("no-grant");
    storeGrant("o1");
    expect(await checkAccess("o1")).toBe("role-wildcard-allow");
    storeGrant("o1", past);
    expect(await checkAccess("o1")).toBe("grant-expired");
    storeGrant("s1");
    clearGrant({ userId: "o1", terminalId: "7", deviceId });
    expect(await checkAccess("o1")).toBe("role-wildcard-allow");
    expect((await requireTerminalAccess("o1", "7")).reason).toBe("no-grant");
  });

  test("denies access if it is for another terminal", async () => {
    storeGrant("o1");
    expect(await checkAccess("o1")).toBe("grant-mismatch");
  });

  test.each([
    // Columns: days that a grant lasts, whether the session is offline, whether an expired grant
    // denies access.
    [0, false, false],
    [0, true, true],
    [7, false, true],
  ])(
    "is checked with %d days offline, in a session that is offline: %s",
    async (days, offline, refuses) => {
      bindTerminal();
      setMaxOfflineGrantDays(days);
      storeGrant("o1", past);
      saveSession({ userId: "o1", username: "ratna", offline });
      expect(await checkAccess("o1")).toBe(refuses ? "grant-expired" : "role-wildcard-allow");
      expect(await requireTerminalAccess("o1", "7", " ")).toEqual({
        ok: !refuses,
        reason: refuses ? "grant-expired" : "grant-valid",
      });
    },
  );
});

test("logs each reason for denying access to a terminal only once", async () => {
  await requireTerminalAccess("", "7");
  await requireTerminalAccess("", "7");
  expect(jest.mocked(console.warn).mock.calls).toEqual([
    ["[access] terminal-access deny (missing-identity) user=? terminal=7"],
  ]);
});
