/*
 * Feeds raw messages to `deliverMessage` and checks who gets them and whether they end the
 * session. Before each test, the device is bound to terminal 7 and a user is signed in. `deliver`
 * reports what the listeners saw, while `shownAlert` and `consumeKickNotice` show what the user is
 * told; both also clear what they read, so a later check starts afresh.
 */
import { dismissAppAlert, subscribeAppAlert } from "../../base/alerts";
import { saveBinding, setTerminal } from "../../session/binding";
import { buildGrant, isGrantValid, saveGrant } from "../../session/grants";
import { consumeKickNotice } from "../../session/kickNotice";
import { getSession, saveSession } from "../../session/session";
import { deliverMessage, onWsMessage } from "./messages";

const device = "0123456789abcdef";
const KICKED = "Your session on this terminal was replaced by another login.";

beforeEach(() => {
  saveBinding({
    terminalId: "7",
    terminalCode: "K01",
    branchId: "B1",
    branchName: "Menteng",
    tag: "kasir",
    deviceId: device,
    boundAt: "2026-01-01T00:00:00Z",
  });
  saveSession({ userId: "12", username: "budi", terminalTag: "kasir" });
});

/** Delivers a message. Returns what the listeners get, and who is signed in at that time. */
function deliver(frame: Record<string, unknown>): unknown[] {
  const received: unknown[] = [];
  // Reads the session inside the listener, because the order matters: an undefined name proves
  // that the sign-out came before the delivery.
  const unsubscribe = onWsMessage(({ type }) => received.push([type, getSession()?.username]));
  deliverMessage(frame);
  unsubscribe();
  return received;
}

function shownAlert() {
  let title: string | undefined;
  // Relies on the listener being called at once with the present alert. The subscription is ended
  // right away by the second pair of brackets.
  subscribeAppAlert((alert) => {
    title = alert?.title;
  })();
  dismissAppAlert();
  return title;
}

// The rows cover the ways to be meant: by username (with spaces trimmed), by user id, or by a flag
// that ends any session on this terminal, even if another user is named. In the last row, the
// terminal's code stands in the id field and still matches.
test.each([
  ["a.KICK", { kickedUserId: " budi " }],
  ["takeover", { userId: "12" }],
  ["TAKEOVER", { kicked: true }],
  ["kick", { kickedUserId: "99", wasKicked: true, terminalId: "7" }],
  ["kick", { userId: "12", terminalId: "K01", branchId: "B4" }],
])(
  "%s %j signs the user out before the listeners are called, and shows the reason",
  (type, payload) => {
    expect(deliver({ type, payload })).toEqual([[type, undefined]]);
    expect([consumeKickNotice(), shownAlert()]).toEqual([KICKED, KICKED]);
    // The other channel delivers the same message, but nobody is signed in any more.
    deliver({ type, payload });
    expect([consumeKickNotice(), shownAlert()]).toEqual([null, undefined]);
  },
);

// Each row lacks one condition: another user without a flag, another terminal, a flag that is text
// instead of `true`, or a type that contains neither "kick" nor "takeover".
test.each([
  ["KICK", { kickedUserId: "99" }],
  ["KICK", { kicked: true, terminalId: "8" }],
  ["KICK", { kicked: "true" }],
  ["SESSION", { userId: "12" }],
  // The user is signed in on two terminals, and was signed out on the other one.
  ["TERMINAL_TAKEOVER", { kicked: true, kickedUserId: "12", terminalId: "8" }],
  ["TERMINAL_TAKEOVER", { kickedUserId: "budi", terminalCode: "K02" }],
])("%s %j doesn't sign the user out", (type, payload) => {
  expect(deliver({ type, payload })).toEqual([[type, "budi"]]);
  expect(shownAlert()).toBeUndefined();
});

test("a kick deletes only the kicked user's right to sign in offline", () => {
  for (const userId of ["12", "15"]) {
    // The two grants differ only in the user, so the check below shows that the deletion goes by
    // user and not by terminal.
    saveGrant(buildGrant({ userId, terminalId: "7", deviceId: device, staffPin: "482913" }));
  }
  deliver({ type: "KICK", payload: { userId: "12", kicked: true } });
  expect([isGrantValid("12", "7", device), isGrantValid("15", "7", device)]).toEqual([false, true]);
});

test("messages without a type or for other kinds of terminals aren't delivered", () => {
  expect(deliver({ payload: {} })).toEqual([]);
  expect(deliver({ type: "" })).toEqual([]);
  expect(deliver({ type: "KITCHEN_TICKET" })).toEqual([]);
  expect(deliver({ type: "ORDER_STATUS" })).toEqual([["ORDER_STATUS", "budi"]]);
});

test("messages for another branch aren't delivered", () => {
  // The device's own branch has to be known, because with an empty one no message is held back.
  setTerminal({ terminalCode: "K01", branchId: "B1", branchName: "Menteng" });
  // The type mustn't be a session topic, as those pass even if they name another branch. A null
  // branch or a payload that is plain text names no branch, so the message is delivered.
  const isDelivered = (payload: unknown) => deliver({ type: "MENU_SOLDOUT", payload }).length === 1;
  expect(
    [{ branchId: "B4" }, { branchId: "B1" }, { branchId: null }, "text"].map(isDelivered),
  ).toEqual([false, true, true, true]);
});
