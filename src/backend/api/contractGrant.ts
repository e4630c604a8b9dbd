/**
 * The right to sign in without the backend (offline grant), with the field names that the terminal
 * routes use. This module only reads grants; `src/session` makes them.
 */

import { removeItem } from "../../base/store";
import { isGrantValid } from "../../session/grants";
import { getSession } from "../../session/session";
import { hydrateTerminalState } from "../../session/terminal";

export const GRANT_TTL_MS = 604_800_000;

type ContractGrantView = {
  userId: string;
  /**
   * The user name of the signed-in user, even if the grant is another user's. The same applies to
   * `role` and `authKey`. Empty if nobody is signed in.
   */
  username: string;
  /** Empty if the device isn't bound to the grant's terminal; so is `tag`. */
  terminalCode: string;
  deviceId: string;
  role: string;
  tag: string;
  authKey: string;
  issuedAt: string;
  expiresAt: string;
};

/** The storage key of grants in earlier versions of the app. `readGrant` deletes them. */
const OLD_KEY = "tamboru.terminal.grant.v1";

/**
 * Returns the offline grant that is used if a caller names none, usually the one that was saved
 * last. It may have expired. null if there is none.
 */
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

/**
 * Whether this user has a valid offline grant for this terminal. Also false if the device isn't
 * bound to the terminal. A `username` without `userId` is only recognised for the signed-in user.
 */
export async function grantValidFor(who: {
  terminalCode: string;
  userId?: string;
  username?: string;
}): Promise<boolean> {
  const { binding } = await hydrateTerminalState();
  const userId = who.userId?.trim() || findUserIdByName(who.username);
  if (!binding || binding.terminalCode !== who.terminalCode.trim() || !userId) return false;
  return isGrantValid(userId, binding.terminalId);
}

/** Returns the id of the user with this name. Only the signed-in user can be found by name. */
function findUserIdByName(username = ""): string | undefined {
  const session = getSession();
  const isSame = username !== "" && session?.username?.toLowerCase() === username.toLowerCase();
  return isSame ? session.userId : undefined;
}
