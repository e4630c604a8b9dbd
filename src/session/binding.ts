/**
 * Stores to which terminal of which branch this device belongs. That is either a terminal to which
 * it was bound, or one that was only claimed by its code, which is the older way.
 */

import { createListeners } from "../base/listeners";
import { isRecord, parseJson, readRecord, readText } from "../base/reading";
import { getItemOrReject, removeItem, setItem } from "../base/store";
import { createStoredValue, type ValueStorage } from "../base/storedValue";
import { resolveTerminalTag } from "./device/terminalTag";
import { sessionListeners } from "./listeners";
import { normalizeMerchantType } from "./merchantType";
import { saveTerminalServerUrl } from "./server";
import type { TerminalBinding } from "./types";

/** The device's terminal, whether the device was bound to it or has only claimed it by its code. */
export type BoundTerminal = {
  /** Empty while the device has no terminal. The same applies to `branchId`. */
  terminalCode: string;
  branchId: string;
  branchName: string;
  tag?: string;
  /**
   * The id of the terminal in the backend; missing if the terminal was only claimed by its code.
   */
  terminalIdBe?: string;
};

/** The fields of a binding as texts, from the backend or from storage. */
export type BindingInput = { [Field in keyof TerminalBinding]?: string };

type DeviceTerminal = TerminalBinding | BoundTerminal;

/**
 * The storage keys that earlier versions used for copies of the binding. Under the last of them,
 * there may also be a terminal that was only claimed by its code.
 */
const FORMER_KEYS = ["tamboru.terminal.binding.v1", "tamboru.server.terminal"];

const bindingStorage: ValueStorage = {
  read: async (key) => {
    for (const at of [key, ...FORMER_KEYS]) {
      const text = await getItemOrReject(at);
      if (text !== null && parseTerminal(text)) return text;
    }
    return null;
  },
  write: setItem,
  remove: async (key) => {
    await Promise.all([key, ...FORMER_KEYS].map(removeItem));
  },
};

const terminal = createStoredValue<DeviceTerminal>({
  key: "tamboru.terminal.binding",
  initial: { terminalCode: "", branchId: "", branchName: "" },
  parse: parseTerminal,
  format: (value) => JSON.stringify(value),
  onLoaded: () => sessionListeners.notify(),
  storage: bindingStorage,
});

/**
 * Resolves when the stored terminal has been read, or can't be read at the moment. Before that,
 * `getBinding` and `getTerminal` don't find it.
 */
export const loadBinding = terminal.load;

/**
 * Returns the terminal to which the device is bound. null if there is none, if the device has only
 * claimed one by its code, or if the stored terminal hasn't been read yet.
 */
export function getBinding(): TerminalBinding | null {
  const current = terminal.get();
  return isBound(current) ? current : null;
}

/**
 * Returns the device's terminal, even if it was only claimed by its code. Its texts are empty if
 * there is none, or if the stored terminal hasn't been read yet.
 */
export function getTerminal(): BoundTerminal {
  const current = terminal.get();
  if (!isBound(current)) return { ...current };
  const { terminalCode, branchId, branchName, tag, terminalId } = current;
  return { terminalCode, branchId, branchName, tag, terminalIdBe: terminalId };
}

export function getBranchId(): string {
  const { branchId } = getTerminal();
  if (branchId === "") {
    console.warn("[server] getBranchId: terminal unbound (branchId kosong) — klaim terminal dulu.");
  }
  return branchId;
}

const terminalChanges = createListeners<[former: BoundTerminal]>();

/**
 * Calls the listener when the device gets a terminal or loses it. `former`: the terminal that the
 * device had before; its texts are empty if there was none. Not called if the terminal's code and
 * branch stay the same.
 */
export const onTerminalChanged = terminalChanges.subscribe;

/** Stores the terminal to which the device is bound. Throws if a needed field is missing. */
export function saveBinding(input: BindingInput): TerminalBinding {
  if (!isCompleteBinding(input)) throw new Error("[session] saveBinding: binding tak lengkap");
  const binding = toBinding(input);
  changeTerminal(() => terminal.set(binding));
  return binding;
}

export function clearBinding(): void {
  changeTerminal(terminal.clear);
}

/**
 * Stores a terminal that was only claimed by its code. The device then has a branch, but isn't
 * bound: `getBinding` returns null.
 */
export function setTerminal(claimed: BoundTerminal): void {
  changeTerminal(() => terminal.set(trimClaimedTerminal(claimed)));
}

function changeTerminal(write: () => unknown): void {
  const former = getTerminal();
  write();
  const { terminalCode, branchId } = getTerminal();
  if (former.terminalCode !== terminalCode || former.branchId !== branchId) {
    // The stored address of the terminal's server changes last, because the listeners still need
    // the former one.
    terminalChanges.notify(former);
    saveTerminalServerUrl();
  }
  sessionListeners.notify();
}

const isBound = (value: DeviceTerminal): value is TerminalBinding => "boundAt" in value;

function parseTerminal(text: string): DeviceTerminal | undefined {
  const value = parseJson(text);
  if (isCompleteBinding(value)) return toBinding(value);
  const { terminalCode, branchId, branchName } = readRecord(value);
  const claimed = trimClaimedTerminal({
    terminalCode: readText(terminalCode),
    branchId: readText(branchId),
    branchName: readText(branchName),
  });
  return claimed.branchId === "" ? undefined : claimed;
}

const trimClaimedTerminal = (claimed: BoundTerminal): BoundTerminal => ({
  ...claimed,
  terminalCode: claimed.terminalCode.trim(),
  branchId: claimed.branchId.trim(),
});

type CompleteBinding = BindingInput &
  Pick<TerminalBinding, "terminalId" | "terminalCode" | "branchId" | "branchName" | "boundAt">;

function isCompleteBinding(value: unknown): value is CompleteBinding {
  if (!isRecord(value)) return false;
  const isText = (field: string) => typeof value[field] === "string";
  return (
    ["terminalId", "terminalCode", "branchId"].every((id) => readText(value[id]).trim() !== "") &&
    ["terminalId", "terminalCode", "branchId", "branchName", "tag", "boundAt"].every(isText) &&
    ["merchantName", "merchantType"].every((name) => value[name] === undefined || isText(name))
  );
}

function toBinding(input: CompleteBinding): TerminalBinding {
  const { pairedKasirId, pairedViewId, deviceId } = input;
  return {
    terminalId: input.terminalId.trim(),
    terminalCode: input.terminalCode.trim(),
    branchId: input.branchId.trim(),
    branchName: input.branchName,
    merchantName: input.merchantName?.trim() || input.branchName,
    merchantType: normalizeMerchantType(input.merchantType),
    tag: resolveTerminalTag(input.tag),
    ...(pairedKasirId ? { pairedKasirId } : {}),
    ...(pairedViewId ? { pairedViewId } : {}),
    ...(deviceId ? { deviceId } : {}),
    boundAt: input.boundAt,
  };
}
