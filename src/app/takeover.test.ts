/*
 * Checks, event by event, whether a takeover ends the session of user u-7 (sari) on device d1 at
 * terminal T1.
 */
import type { TerminalBinding } from "../session/types";
import { isTakeoverForMe } from "./takeover";

const binding = { terminalId: "T1", terminalCode: "K01", deviceId: "d1" } as TerminalBinding;
const session = { userId: "u-7", username: "sari" };

// A differing `terminalId` outweighs a matching code. The same user on another device still ends
// the session. A named `kickedUserId` decides alone, is trimmed and may be a username.
test.each([
  [{ terminalId: "T1", userId: "u-7", deviceId: "d1" }, false, ""],
  [{ terminalId: "T1", userId: "u-8" }, true, ""],
  [{ terminalCode: "K01", username: "budi" }, true, ""],
  [{ terminalId: "T2", userId: "u-8" }, false, ""],
  [{ terminalId: "T2", terminalCode: "K01", userId: "u-8" }, false, ""],
  [{ userId: "u-7", deviceId: "d2" }, true, ""],
  [{ kickedUserId: " sari ", userId: "u-8" }, true, "sari"],
  [{ kickedUserId: "u-9", userId: "u-8" }, false, "u-9"],
  [undefined, false, ""],
])("whether a takeover event ends this device's session: %j", (data, forMe, kickedUserId) => {
  expect(isTakeoverForMe(session, binding, data)).toEqual({ forMe, kickedUserId });
});
