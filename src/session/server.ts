/** Which backend the device talks to. */

import { tr } from "../base/i18n/lookup";
import { createListeners } from "../base/listeners";
import { readForChange } from "../base/store";
import { createStoredValue } from "../base/storedValue";
import { isWebAddress } from "../platform/webAddress";
import { ENV_BASE_URL, SERVER_ENVS, type ServerEnv, WS_URL } from "./environments";
import { addressesOf, loadServerMoves, noteServerMove } from "./serverMoves";

/** The field of the terminal policy that bounds the life of offline grants. */
export const offlineGrantPolicyKey = "max_offline_grant_days";

const ENV_KEY = "tamboru.server.env";

const env = createStoredValue<ServerEnv>({
  key: ENV_KEY,
  initial: "prod",
  parse: (text) => SERVER_ENVS.find((name) => name === text),
  format: (name) => name,
});

const customBaseUrl = createStoredValue<string>({
  key: "tamboru.server.custom",
  initial: "",
  parse: (text) => text,
  format: (url) => url,
});

const home = createStoredValue<string>({
  key: "tamboru.server.home",
  initial: "",
  parse: (text) => text,
  format: (url) => url,
});

/** Resolves when all that is stored is in force. The getters below start the same read. */
export async function loadServerState(): Promise<void> {
  await Promise.all([env.load(), customBaseUrl.load(), home.load(), loadServerMoves()]);
}

/** Rejects as long as the device's store doesn't say which server was chosen. */
export const checkServerState = () => readForChange(ENV_KEY);

const choices = createListeners();

/** Called when somebody has chosen a server, or changed its address. */
export const onServerChosen = choices.subscribe;

export const getServerEnv = env.get;

export function setServerEnv(name: ServerEnv): void {
  void env.set(name);
  choices.notify();
}

export const getCustomBaseUrl = customBaseUrl.get;

/** An empty text clears it. Throws a message for the user when the text is no web address. */
export function setCustomBaseUrl(url: string): void {
  const trimmed = url.trim();
  if (trimmed !== "" && !isWebAddress(trimmed)) throw new Error(tr("sync_bad_url"));
  customBaseUrl.set(trimmed.replace(/\/+$/, ""));
  choices.notify();
}

export function getBaseUrl(): string {
  return getServerEnv() === "custom" ? getCustomBaseUrl() : ENV_BASE_URL[getServerEnv()];
}

/** Where the terminal was last known. Somebody may have typed another merchant's address since. */
export const getHomeAddress = () => home.get() || getBaseUrl();

/** The device has become a terminal of the server that it talks to now, or none of any. */
export function settleHome(): void {
  void home.set(getBaseUrl());
}

/**
 * The server has given this terminal's user a session. At a new address it is still the same server, and gets
 * what is kept for it.
 */
export function confirmHome(): void {
  const address = getBaseUrl();
  if (home.get() === address) return;
  if (home.get() !== "") noteServerMove(home.get(), address);
  settleHome();
}

/** The server's address, and those that it had before: what is kept for one of them is for this server. */
export const getServerAddresses = () => addressesOf(getBaseUrl());

export function getWsUrl(): string {
  return getServerEnv() === "custom"
    ? getCustomBaseUrl().replace(/^http(s?)/i, (_, secure) => `ws${secure.toLowerCase()}`)
    : WS_URL[getServerEnv()];
}

/** The address of a relative path; without a base, the path itself. */
export function apiUrl(path: string): string {
  const base = getBaseUrl().replace(/\/+$/, "");
  const relative = path.replace(/^\/+/, "");
  return base === "" ? relative : `${base}/${relative}`;
}

let lastReconnect = 0;

export function noteReconnect(): void {
  lastReconnect = Date.now();
}

export function getLastReconnect(): number {
  return lastReconnect;
}
