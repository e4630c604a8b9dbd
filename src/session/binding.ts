import { isRecord, parseJson, readText } from "../base/reading";
import { createStoredValue } from "../base/storedValue";
import { resolveTerminalTag } from "./device/terminalTag";
import { sessionListeners } from "./listeners";
import { normalizeMerchantType } from "./merchantType";
import type { TerminalBinding } from "./types";

/** Which terminal of which branch this device is. */

/** What a binding is made from: texts of the backend, or what was stored. */
export type BindingInput = { [Field in keyof TerminalBinding]?: string };

const binding = createStoredValue<TerminalBinding | null>({
  key: "tamboru.terminal.binding",
  initial: null,
  parse: (text) => {
    const value = parseJson(text);
    return isBindingLike(value) ? toBinding(value) : undefined;
  },
  format: (value) => JSON.stringify(value),
  onLoaded: () => sessionListeners.notify(),
});

export const loadBinding = binding.load;
export const getBinding = binding.get;

/** Throws when the record lacks what makes a binding. */
export function saveBinding(input: BindingInput): TerminalBinding {
  if (!isBindingLike(input)) throw new Error("[session] saveBinding: binding tak lengkap");
  const saved = toBinding(input);
  binding.set(saved);
  sessionListeners.notify();
  return saved;
}

export function clearBinding(): void {
  binding.clear();
  sessionListeners.notify();
}

type BindingLike = BindingInput &
  Pick<TerminalBinding, "terminalId" | "terminalCode" | "branchId" | "branchName" | "boundAt">;

function isBindingLike(value: unknown): value is BindingLike {
  if (!isRecord(value)) return false;
  const isText = (field: string) => typeof value[field] === "string";
  return (
    ["terminalId", "terminalCode", "branchId"].every((id) => readText(value[id]).trim() !== "") &&
    ["terminalId", "terminalCode", "branchId", "branchName", "tag", "boundAt"].every(isText) &&
    ["merchantName", "merchantType"].every((name) => value[name] === undefined || isText(name))
  );
}

function toBinding(input: BindingLike): TerminalBinding {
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
