import { connectDevice, signIn } from "../../tests/unit/device";
import { exec, initDb, queryFirst } from "../base/db/database";
import { setLang } from "../base/i18n/language";
import { resetUnitNotifications, unitNotifications } from "../platform/notifications.unit";
import { setTerminal } from "../session/binding";
import { consumeKickNotice } from "../session/kickNotice";
import { setServerEnv } from "../session/server";
import { getSession, logout, saveSession } from "../session/session";
import { adoptTerminalBinding } from "../session/terminal";
import { endRefusedSession, handleLiveMessage } from "./notices";

const waitForHandlers = () => new Promise((resolve) => setTimeout(resolve, 5));
const listNotificationTexts = () => unitNotifications.shown.map(({ body }) => body);

beforeAll(async () => {
  setLang("en");
  await initDb();
  setTerminal({ terminalCode: "K01", branchId: "B1", branchName: "Menteng" });
});
beforeEach(resetUnitNotifications);

test.each([
  ["paid", "COMPLETED", "paid"],
  ["void", "CANCELLED", "void"],
  ["open", "COMPLETED", "COMPLETED"],
  [null, "READY", "READY"],
  ["paid", "void", "void"],
  ["open", "PAID", "paid"],
  ["void", "paid", "void"],
])(
  "a sale with the status %s that gets %s from the backend is stored as %s",
  async (before, word, after) => {
    const status = before === null ? "NULL" : `'${before}'`;
    await exec(
      `DELETE FROM tr_saleshead; INSERT INTO tr_saleshead (salesNum, status) VALUES ('S', ${status})`,
    );
    handleLiveMessage({ type: "ORDER_STATUS", payload: { salesNum: "S", status: word } });
    await waitForHandlers();
    expect(await queryFirst("SELECT status FROM tr_saleshead")).toEqual({ status: after });
  },
);

test.each([
  [true, 1],
  [1, 1],
  ["1", 1],
  ["true", 0],
  [0, 0],
])('the message "sold out: %j" is stored as %i', async (soldOut, flag) => {
  await exec(`DELETE FROM ms_branchmenu;
    INSERT INTO ms_branchmenu (branchId, menuId, flagSoldOut) VALUES ('B1', 'M1', ${1 - flag})`);
  handleLiveMessage({ type: "MENU_SOLDOUT", payload: { menuId: "M1", soldOut } });
  handleLiveMessage({ type: "MENU_SOLDOUT", payload: { soldOut } });
  await waitForHandlers();
  expect(await queryFirst("SELECT flagSoldOut FROM ms_branchmenu")).toEqual({ flagSoldOut: flag });
});

test("a forced pull fetches only the domains in the message, and a notification shows the result", async () => {
  const backend = await connectDevice();
  signIn(backend);
  handleLiveMessage({ type: "FORCE_PULL", payload: { domains: ["table", 7] } });
  while (listNotificationTexts().length === 0) await waitForHandlers();
  expect(backend.requests).toHaveLength(1);
  await backend.close();
  handleLiveMessage({ type: "FORCE_PULL", payload: { domains: ["table"] } });
  while (listNotificationTexts().length === 1) await waitForHandlers();
  expect(listNotificationTexts()).toEqual([
    "Master data updated from server.",
    "Master pull failed - try the Sync screen.",
  ]);
  setServerEnv("prod");
});

test("the notification of a paid order shows the amount, or 0 if it isn't a number", async () => {
  const payload = { orderId: "O7", paymentMethod: "QRIS", amount: 25000 };
  handleLiveMessage({ type: "SELF_ORDER_PAID", payload });
  handleLiveMessage({ type: "SELF_ORDER_PAID", payload: { ...payload, amount: "much" } });
  handleLiveMessage({ type: "SELF_ORDER_PAID" });
  await waitForHandlers();
  expect(listNotificationTexts()).toEqual(["O7 - QRIS - Rp 25.000", "O7 - QRIS - Rp 0"]);
});

describe("the end of a session", () => {
  beforeEach(() => {
    const terminal = {
      terminalId: "T1",
      terminalCode: "K01",
      branchId: "B1",
      branchName: "Menteng",
    };
    adoptTerminalBinding({ ...terminal, deviceId: "d1", tag: "kasir" });
    saveSession({ userId: "u-7", username: "sari" });
  });

  test.each([
    ["SESSION_TAKEOVER", { kickedUserId: " sari " }, true],
    ["user.Logout", { userId: "u-7" }, true],
    ["KICK", { kickedUserId: "u-8" }, false],
    ["KICK", { kicked: true }, true],
    ["KICK", { wasKicked: true, terminalId: "T1" }, true],
    ["KICK", { kicked: true, terminalId: "T2", terminalCode: "K01" }, false],
    ["KICK", { kicked: "true" }, false],
    ["SHIFT", { kicked: true }, false],
  ])("whether a message ends the session: %s %j", (type, payload, isOver) => {
    handleLiveMessage({ type, payload });
    expect(getSession() === null).toBe(isOver);
    expect(consumeKickNotice() !== null).toBe(isOver);
  });

  test("a message that ends sessions does nothing on a signed-out device", () => {
    logout();
    handleLiveMessage({ type: "KICK", payload: { kicked: true } });
    expect(consumeKickNotice()).toBeNull();
  });
});

test.each([
  [true, "The network is back. Sign in with your password to go on."],
  [false, "Your session has expired. Sign in again with your password."],
])(
  "after the backend has refused a session, the sign-in screen says why (offline: %s)",
  (offline, why) => {
    saveSession({ userId: "u-7", offline });
    endRefusedSession();
    expect(getSession()).toBeNull();
    expect(consumeKickNotice()).toBe(why);
  },
);
