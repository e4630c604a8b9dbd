import { exec, initDb, queryFirst } from "../base/db/database";
import { setTerminal } from "../session/server";
import type { Session, TerminalBinding } from "../session/types";
import { handleNotice } from "./notices";
import { createTestServices } from "./testServices";

const settled = () => new Promise((resolve) => setTimeout(resolve, 5));

beforeAll(async () => {
  await initDb();
  setTerminal({ terminalCode: "K01", branchId: "B1", branchName: "Menteng" });
});

test.each([
  ["paid", "COMPLETED", "paid"],
  ["void", "CANCELLED", "void"],
  ["open", "COMPLETED", "COMPLETED"],
  [null, "READY", "READY"],
  ["paid", "void", "void"],
])("a sale that is %s and hears %s is %s", async (before, word, after) => {
  const status = before === null ? "NULL" : `'${before}'`;
  await exec(
    `DELETE FROM tr_saleshead; INSERT INTO tr_saleshead (salesNum, status) VALUES ('S', ${status})`,
  );
  const services = createTestServices();
  handleNotice(services, { type: "ORDER_STATUS", payload: { salesNum: "S", status: word } });
  await settled();
  expect(await queryFirst("SELECT status FROM tr_saleshead")).toEqual({ status: after });
  expect(services.notifications).toMatchObject([{ body: `S - ${word}` }]);
});

test.each([
  [true, 1],
  [1, 1],
  ["1", 1],
  ["true", 0],
  [0, 0],
])("sold out: %j", async (soldOut, flag) => {
  await exec(`DELETE FROM ms_branchmenu;
    INSERT INTO ms_branchmenu (branchId, menuId, flagSoldOut) VALUES ('B1', 'M1', ${1 - flag})`);
  const services = createTestServices();
  handleNotice(services, { type: "MENU_SOLDOUT", payload: { menuId: "M1", soldOut } });
  handleNotice(services, { type: "MENU_SOLDOUT", payload: { soldOut } });
  await settled();
  expect(await queryFirst("SELECT flagSoldOut FROM ms_branchmenu")).toEqual({ flagSoldOut: flag });
  expect(services.notifications).toHaveLength(1);
});

test("a forced pull passes on the names among the domains, and tells how it went", async () => {
  const pulls: unknown[] = [];
  const services = createTestServices({
    pullMaster: async (domains) => {
      pulls.push(domains);
      if (domains?.length === 0) throw new Error("no network");
    },
  });
  handleNotice(services, { type: "FORCE_PULL", payload: { domains: ["menu", 7, "table"] } });
  handleNotice(services, { type: "FORCE_PULL", payload: { domains: [7] } });
  handleNotice(services, { type: "FORCE_PULL", payload: {} });
  await settled();
  expect(pulls).toEqual([["menu", "table"], [], undefined]);
  expect(services.notifications.map(({ body }) => body)).toEqual([
    "Master data updated from server.",
    "Master pull failed - try the Sync screen.",
    "Master data updated from server.",
  ]);
});

test("a paid order shows its sum, or nothing paid where the sum is no number", () => {
  const services = createTestServices();
  const payload = { orderId: "O7", paymentMethod: "QRIS", amount: 25000 };
  handleNotice(services, { type: "SELF_ORDER_PAID", payload });
  handleNotice(services, { type: "SELF_ORDER_PAID", payload: { ...payload, amount: "much" } });
  handleNotice(services, { type: "SELF_ORDER_PAID" });
  expect(services.notifications.map(({ body }) => body)).toEqual([
    "O7 - QRIS - Rp 25.000",
    "O7 - QRIS - Rp 0",
  ]);
});

describe("the end of a session", () => {
  const session: Session = { userId: "u-7", username: "sari" };
  const binding = { terminalId: "T1" } as TerminalBinding;

  test.each([
    // type, payload, whom it revokes (null: nobody)
    ["SESSION_TAKEOVER", { kickedUserId: " sari " }, "sari"],
    ["user.Logout", { userId: "u-7" }, "u-7"],
    ["KICK", { kickedUserId: "u-8" }, null],
    ["KICK", { kicked: true }, undefined],
    ["KICK", { wasKicked: true, terminalId: "T1" }, undefined],
    ["KICK", { kicked: true, terminalId: "T2" }, null],
    ["KICK", { kicked: "true" }, null],
    ["SHIFT", { kicked: true }, null],
  ])("%s %j", (type, payload, revoked) => {
    const revokeKickedSession = jest.fn(() => true);
    const setKickNotice = jest.fn();
    const services = createTestServices({
      getSession: () => session,
      getBinding: () => binding,
      revokeKickedSession,
      setKickNotice,
    });
    handleNotice(services, { type, payload });
    expect(revokeKickedSession.mock.calls).toEqual(revoked === null ? [] : [[revoked]]);
    expect(setKickNotice).toHaveBeenCalledTimes(revoked === null ? 0 : 1);
    expect(services.notifications).toHaveLength(revoked === null ? 0 : 1);
  });

  test("concerns nobody on a device without a session", () => {
    const revokeKickedSession = jest.fn(() => true);
    const services = createTestServices({ revokeKickedSession });
    handleNotice(services, { type: "KICK", payload: { kicked: true } });
    expect(revokeKickedSession).not.toHaveBeenCalled();
  });
});
