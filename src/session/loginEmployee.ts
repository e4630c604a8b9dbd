import { tOf } from "../base/i18n/lookup";
import { getBinding } from "./binding";
import { parseDeviceRole } from "./device/terminalTag";
import { sessionListeners } from "./listeners";
import { storedSession, trimmedFields } from "./record";
import { ROLE_STAFF } from "./roles";
import { clearTokenStores } from "./tokens";
import type { Session } from "./types";

/**
 * Signs a user in without asking the backend, and deletes the stored tokens. `user`: the result of
 * `validateEmployee`. No screen uses this yet.
 */
export function loginEmployee(
  user: { username: string; nama: string; role?: string; userId?: string },
  terminal: Pick<Session, "branchId" | "terminalCode" | "terminalTag" | "deviceId"> = {},
): Session {
  const previous = storedSession.get();
  const binding = getBinding();
  const username = user.username.trim();
  const base: Session =
    previous?.username === username
      ? previous
      : {
          name: "",
          username: "",
          outlet: tOf("outlet_fallback", "id"),
          shift: "Shift Pagi",
          clockIn: "--:--",
          cash: 0,
        };
  const { authToken: _access, refreshToken: _refresh, offline: _offline, ...kept } = base;
  const isOtherBranch = !!binding && binding.branchId !== previous?.branchId;
  const session: Session = {
    ...kept,
    name: user.nama.trim() || base.name,
    username: username || base.username,
    role: user.role?.trim() || ROLE_STAFF,
    ...trimmedFields({ userId: user.userId }),
    ...trimmedFields({
      branchId: binding?.branchId || previous?.branchId,
      terminalId: binding?.terminalId || previous?.terminalId,
      terminalCode: binding?.terminalCode || previous?.terminalCode,
      terminalTag: binding?.tag || previous?.terminalTag,
      deviceId: binding?.deviceId || previous?.deviceId,
      merchantName:
        binding?.merchantName ||
        binding?.branchName ||
        (isOtherBranch ? undefined : previous?.merchantName),
    }),
    ...trimmedFields({
      branchId: terminal.branchId?.trim(),
      terminalCode: terminal.terminalCode?.trim(),
      terminalTag: parseDeviceRole(terminal.terminalTag) ?? undefined,
      deviceId: terminal.deviceId?.trim(),
    }),
    loginAt: new Date().toISOString(),
  };
  storedSession.set(session);
  clearTokenStores();
  sessionListeners.notify();
  return session;
}
