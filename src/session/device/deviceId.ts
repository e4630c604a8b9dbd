import { randomHex } from "../../base/ids";
import { readItemForChange, setItem } from "../../base/store";

const KEY = "tamboru.device.id";

let runningCall: Promise<string> | undefined;

/**
 * Returns the id by which the backend recognises this device. The first call creates and stores it.
 * Rejects if the storage can't be read, because a new id would make the backend take this device
 * for another one. Overlapping calls share one result, so that they never create two ids.
 */
export function getDeviceId(): Promise<string> {
  runningCall ??= readOrCreateId().finally(() => {
    runningCall = undefined;
  });
  return runningCall;
}

async function readOrCreateId(): Promise<string> {
  const stored = await readItemForChange(KEY);
  if (stored && /^[0-9a-f]{16}$/.test(stored)) return stored;
  const created = randomHex(16);
  await setItem(KEY, created);
  return created;
}
