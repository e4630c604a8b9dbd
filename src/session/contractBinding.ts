import { getItem, setItem } from "../base/store";

/** The terminal binding as the client of the terminal contract knows it. */
export type ContractBinding = {
  branchId: string;
  branchName: string;
  terminalId: string;
  terminalCode: string;
  terminalName: string;
  tag: string;
  deviceId: string;
  boundAt: string;
};

const KEY = "tamboru.terminal.binding.v1";

export async function loadBinding(): Promise<ContractBinding | null> {
  try {
    return JSON.parse((await getItem(KEY)) ?? "");
  } catch {
    return null;
  }
}

export function saveBinding(binding: ContractBinding): Promise<void> {
  return setItem(KEY, JSON.stringify(binding));
}

/** What is cleared reads as absent. */
export function clearBinding(): Promise<void> {
  return setItem(KEY, "");
}
