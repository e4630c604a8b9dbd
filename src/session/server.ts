/** Which backend the device uses, and at which address. */

import { tr } from "../base/i18n/lookup";
import { createListeners } from "../base/listeners";
import { readItemForChange } from "../base/store";
import { createStoredValue } from "../base/storedValue";
import { isWebAddress } from "../platform/webAddress";
import { ENV_BASE_URL, SERVER_ENVS, type ServerEnv, WS_URL } from "./environments";
import {
  listAddressesOfServer,
  loadServerAddressChanges,
  saveServerAddressChange,
} from "./serverAddresses";

/** The field of the terminal policy that limits for how many days offline grants are valid. */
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

const terminalServerUrl = createStoredValue<string>({
  key: "tamboru.server.home",
  initial: "",
  parse: (text) => text,
  format: (url) => url,
});

/**
 * Resolves when the stored settings have been read. The getters below start to read them too, but
 * return the defaults until then.
 */
export async function loadServerState(): Promise<void> {
  await Promise.all([
    env.load(),
    customBaseUrl.load(),
    terminalServerUrl.load(),
    loadServerAddressChanges(),
  ]);
}

/** Rejects if the stored choice of the server can't be read. */
export const ensureServerChoiceReadable = () => readItemForChange(ENV_KEY);

const choiceListeners = createListeners();

/** Calls the listener when a user has chosen a server, or changed its address. */
export const onServerChosen = choiceListeners.subscribe;

export const getServerEnv = env.get;

export function setServerEnv(name: ServerEnv): void {
  void env.set(name);
  choiceListeners.notify();
}

export const getCustomBaseUrl = customBaseUrl.get;

/**
 * Sets the address of the merchant's own server; an empty text removes it. The address is only used
 * while "custom" is chosen with `setServerEnv`. Throws an Error with a message for the user if the
 * text isn't a web address.
 */
export function setCustomBaseUrl(url: string): void {
  const trimmed = url.trim();
  if (trimmed !== "" && !isWebAddress(trimmed)) throw new Error(tr("sync_bad_url"));
  customBaseUrl.set(trimmed.replace(/\/+$/, ""));
  choiceListeners.notify();
}

export function getBaseUrl(): string {
  return getServerEnv() === "custom" ? getCustomBaseUrl() : ENV_BASE_URL[getServerEnv()];
}

/**
 * Returns the address at which the server of the device's terminal was last reached. It can differ
 * from `getBaseUrl`, because a user may have typed the address of another server since. If no such
 * address is known, returns `getBaseUrl`.
 */
export const getTerminalServerUrl = () => terminalServerUrl.get() || getBaseUrl();

/**
 * Stores the present server as that of the device's terminal. Call it when the device gets another
 * terminal, or loses its terminal.
 */
export function saveTerminalServerUrl(): void {
  void terminalServerUrl.set(getBaseUrl());
}

/**
 * Records that the terminal's server can be reached at the present address. Call it when that
 * server has given a user a session. If the address has changed, data that are queued for the
 * former address are sent to the new one.
 */
export function confirmTerminalServerUrl(): void {
  const address = getBaseUrl();
  if (terminalServerUrl.get() === address) return;
  if (terminalServerUrl.get() !== "") saveServerAddressChange(terminalServerUrl.get(), address);
  saveTerminalServerUrl();
}

/**
 * Returns all addresses of the present server: the current one and the former ones. Data that are
 * queued for any of them are meant for this server.
 */
export const listAddressesOfCurrentServer = () => listAddressesOfServer(getBaseUrl());

export function getWsUrl(): string {
  return getServerEnv() === "custom"
    ? getCustomBaseUrl().replace(/^http(s?)/i, (_, secure) => `ws${secure.toLowerCase()}`)
    : WS_URL[getServerEnv()];
}

/**
 * Returns the full address of a relative path. If no server address is set, returns the path
 * itself.
 */
export function apiUrl(path: string): string {
  const base = getBaseUrl().replace(/\/+$/, "");
  const relative = path.replace(/^\/+/, "");
  return base === "" ? relative : `${base}/${relative}`;
}

let lastReconnect = 0;

/** Records that a live channel has just reconnected. */
export function noteReconnect(): void {
  lastReconnect = Date.now();
}

export function getLastReconnect(): number {
  return lastReconnect;
}
