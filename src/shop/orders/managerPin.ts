import type { WireResult } from "../../backend/api/wire";

/**
 * Runs an operation and, when the result asks for a manager's PIN, asks for it and runs it once more.
 * Without a PIN the first result stands.
 */
export async function withManagerPin<Result>(
  operation: (pin?: string) => Promise<Result>,
  needsPin: (result: Result) => boolean,
  askForPin?: () => Promise<string | null | undefined>,
): Promise<Result> {
  const first = await operation();
  if (!askForPin || !needsPin(first)) return first;
  const pin = await ask(askForPin);
  return pin ? operation(pin) : first;
}

async function ask(askForPin: () => Promise<string | null | undefined>): Promise<string> {
  try {
    return (await askForPin())?.trim() ?? "";
  } catch {
    return "";
  }
}

export function isPinRequiredRejection(result: WireResult<unknown>): boolean {
  return !result.ok && result.reason === "rejected" && result.code === "PIN_REQUIRED";
}
