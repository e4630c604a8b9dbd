import { tr } from "../base/i18n/lookup";
import { createListeners } from "../base/listeners";
import { isRecord, parseJson } from "../base/reading";
import { createStoredValue } from "../base/storedValue";
import { isWebAddress } from "../platform/webAddress";
import { ENV_BASE_URL, SERVER_ENVS, type ServerEnv, WS_URL } from "./environments";
import { addressesOf, loadServerMoves, noteServerMove } from "./serverMoves";

/** Which backend the device talks to, and as which terminal. */

/** The terminal whose code and branch go with every request. Unbound, its texts are empty. */
export type BoundTerminal = {
  terminalCode: string;
  branchId: string;
  branchName: string;
  tag?: string;
  /** The backend's id of the terminal. */
  terminalIdBe?: string;
};

/** The field of the terminal policy that bounds the life of offline grants. */
export const offlineGrantPolicyKey = "max_offline_grant_days";

const env = createStoredValue<ServerEnv>({
  key: "tamboru.server.env",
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

const terminal = createStoredValue<BoundTerminal>({
  key: "tamboru.server.terminal",
  initial: { terminalCode: "", branchId: "", branchName: "" },
  parse: (text, current) => {
    const record = parseJson(text);
    return isRecord(record) ? { ...current, ...record } : undefined;
  },
  format: (record) => JSON.stringify(record),
});

/** Resolves when all that is stored is in force. The getters below start the same read. */
export async function loadServerState(): Promise<void> {
  await Promise.all([
    env.load(),
    customBaseUrl.load(),
    home.load(),
    terminal.load(),
    loadServerMoves(),
  ]);
}

export const getServerEnv = env.get;
export const setServerEnv = env.set;
export const getCustomBaseUrl = customBaseUrl.get;

/** An empty text clears it. Throws a message for the user when the text is no web address. */
export function setCustomBaseUrl(url: string): void {
  const trimmed = url.trim();
  if (trimmed !== "" && !isWebAddress(trimmed)) throw new Error(tr("sync_bad_url"));
  customBaseUrl.set(trimmed.replace(/\/+$/, ""));
}

export function getBaseUrl(): string {
  return getServerEnv() === "custom" ? getCustomBaseUrl() : ENV_BASE_URL[getServerEnv()];
}

/** Where the terminal was last known. Somebody may have typed another merchant's address since. */
export const getHomeAddress = () => home.get() || getBaseUrl();

/**
 * The server has given this terminal's user a session. At a new address it is still the same server, and gets
 * what is kept for it.
 */
export function confirmServer(): void {
  const address = getBaseUrl();
  if (terminal.get().terminalCode === "" || home.get() === address) return;
  if (home.get() !== "") noteServerMove(home.get(), address);
  void home.set(address);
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

export function getTerminal(): BoundTerminal {
  return { ...terminal.get() };
}

const terminalChanges = createListeners<[former: BoundTerminal]>();

/** Called with the old record when the device becomes another terminal, or none. */
export const onTerminalChanged = terminalChanges.subscribe;

/** Replaces the whole record: fields that are not given are gone. */
export function setTerminal(record: BoundTerminal): void {
  const former = getTerminal();
  terminal.set({ ...record });
  const isSame = former.terminalCode === record.terminalCode && former.branchId === record.branchId;
  if (isSame) return;
  terminalChanges.notify(former);
  void home.set(getBaseUrl());
}

export function getBranchId(): string {
  const branchId = terminal.get().branchId.trim();
  if (branchId === "") {
    console.warn("[server] getBranchId: terminal unbound (branchId kosong) — klaim terminal dulu.");
  }
  return branchId;
}

let lastReconnect = 0;

export function noteReconnect(): void {
  lastReconnect = Date.now();
}

export function getLastReconnect(): number {
  return lastReconnect;
}
