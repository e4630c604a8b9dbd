/** The offline grant as the terminal contract names its parts. Only the session makes grants. */

import { removeItem } from "../../base/store";
import { isGrantValid } from "../../session/grants";
import { getSession } from "../../session/session";
import { hydrateTerminalState } from "../../session/terminal";

export const GRANT_TTL_MS = 604_800_000;

type ContractGrantView = {
  userId: string;
  username: string;
  /** Empty when the device has become another terminal since. */
  terminalCode: string;
  deviceId: string;
  role: string;
  tag: string;
  authKey: string;
  issuedAt: string;
  expiresAt: string;
};

/** Where earlier versions kept a grant of their own. */
const OLD_KEY = "tamboru.terminal.grant.v1";

export async function readGrant(): Promise<ContractGrantView | null> {
  const { binding, grant } = await hydrateTerminalState();
  await removeItem(OLD_KEY);
  if (!grant) return null;
  const session = getSession();
  const terminal = binding?.terminalId === grant.terminalId ? binding : null;
  return {
    userId: grant.userId,
    username: session?.username ?? "",
    terminalCode: terminal?.terminalCode ?? "",
    deviceId: grant.deviceId,
    role: session?.role ?? "",
    tag: terminal?.tag ?? "",
    authKey: session?.authKey ?? "",
    issuedAt: grant.grantedAt,
    expiresAt: grant.expiresAt,
  };
}

/** Whether a user may sign in on this terminal without the backend. */
export async function grantValidFor(who: {
  terminalCode: string;
  userId?: string;
  username?: string;
}): Promise<boolean> {
  const { binding } = await hydrateTerminalState();
  const userId = who.userId?.trim() || userIdOf(who.username);
  if (!binding || binding.terminalCode !== who.terminalCode.trim() || !userId) return false;
  return isGrantValid(userId, binding.terminalId);
}

/** Only whoever is signed in is known by name. */
function userIdOf(username = ""): string | undefined {
  const session = getSession();
  const isSame = username !== "" && session?.username?.toLowerCase() === username.toLowerCase();
  return isSame ? session.userId : undefined;
}
