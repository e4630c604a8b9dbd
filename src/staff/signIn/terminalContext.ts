import { withTimeout } from "../../base/withTimeout";
import { getBinding } from "../../session/binding";
import { type ContractBinding, loadBinding } from "../../session/contractBinding";
import { getDeviceId } from "../../session/device/deviceId";
import { hydrateTerminalState } from "../../session/terminal";

/** The terminal that this device is, as a sign-in uses it. All texts; empty when unknown. */
export type TerminalContext = {
  terminalId: string;
  terminalCode: string;
  branchId: string;
  branchName: string;
  merchantName: string;
  tag: string;
  deviceId: string;
};

const STORE_MS = 5000;

/** null: the device belongs to no terminal. */
export async function resolveTermCtx(): Promise<TerminalContext | null> {
  await withTimeout(hydrateTerminalState(), STORE_MS).catch(() => {});
  const binding = getBinding();
  if (binding?.terminalCode.trim()) {
    const { terminalId, terminalCode, branchId, branchName, deviceId = "" } = binding;
    const merchantName = (binding.merchantName || branchName).trim();
    const tag = binding.tag.toLowerCase();
    return { terminalId, terminalCode, branchId, branchName, merchantName, tag, deviceId };
  }
  try {
    const legacy = await withTimeout(loadBinding(), STORE_MS);
    return legacy?.terminalCode.trim() ? mapLegacyBinding(legacy) : null;
  } catch {
    return null;
  }
}

/** The id that the terminal was bound with, else the device's own; empty when neither can be had. */
export async function deviceIdOf(context: TerminalContext | null): Promise<string> {
  return context?.deviceId || (await withTimeout(getDeviceId(), STORE_MS).catch(() => ""));
}

export function mapLegacyBinding(
  binding: Partial<ContractBinding>,
): TerminalContext & { boundAt: string } {
  const { terminalCode = "", branchName = "", tag = "", boundAt = "" } = binding;
  return {
    terminalId: (binding.terminalId || terminalCode).trim(),
    terminalCode: terminalCode.trim(),
    branchId: (binding.branchId ?? "").trim(),
    branchName,
    merchantName: branchName.trim(),
    tag: tag.trim().toLowerCase(),
    deviceId: (binding.deviceId ?? "").trim(),
    boundAt,
  };
}
