/*
 * Stores one account under a single key. It is trimmed both on saving and on loading, so a stored
 * record without a user name counts as no account.
 */
import { readRecord, readText } from "../base/reading";
import { getJSON, removeItem, setJSON } from "../base/store";

/** The account that the sign-in form suggests. */
export type RememberedAccount = { username: string; name: string };

const KEY = "tamboru.session.remembered";

export async function saveRememberedAccount(account: RememberedAccount): Promise<void> {
  const remembered = trimAccount(account);
  // An account without a user name makes the device forget the former one, instead of leaving it
  // as the suggestion.
  if (remembered.username === "") await clearRememberedAccount();
  else await setJSON(KEY, remembered);
}

export async function loadRememberedAccount(): Promise<RememberedAccount | null> {
  const account = trimAccount(readRecord(await getJSON<unknown>(KEY)));
  return account.username === "" ? null : account;
}

export function clearRememberedAccount(): Promise<void> {
  return removeItem(KEY);
}

function trimAccount({ username, name }: Record<string, unknown>): RememberedAccount {
  return { username: readText(username).trim(), name: readText(name).trim() };
}
