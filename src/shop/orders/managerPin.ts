import type { WireResult } from "../../backend/api/requestResult";

/**
 * Runs an operation. If the result says that a manager's PIN is needed, asks the user for the PIN
 * and runs the operation again with it. If no PIN is entered, returns the first result.
 */
export async function withManagerPin<Result>(
  operation: (pin?: string) => Promise<Result>,
  needsPin: (result: Result) => boolean,
  askForPin?: () => Promise<string | null | undefined>,
): Promise<Result> {
  const first = await operation();
  if (!askForPin || !needsPin(first)) return first;
  const pin = await requestPin(askForPin);
  return pin ? operation(pin) : first;
}

async function requestPin(askForPin: () => Promise<string | null | undefined>): Promise<string> {
  try {
    return (await askForPin())?.trim() ?? "";
  } catch {
    return "";
  }
}

export function isPinRequiredRejection(result: WireResult<unknown>): boolean {
  return !result.ok && result.reason === "rejected" && result.code === "PIN_REQUIRED";
}
