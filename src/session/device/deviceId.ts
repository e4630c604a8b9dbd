import { randomHex } from "../../base/ids";
import { readItemForChange, setItem } from "../../base/store";

const KEY = "tamboru.device.id";

let asking: Promise<string> | undefined;

/**
 * Returns the id by which the backend recognises this device. The first call creates and stores it.
 * Rejects if the storage can't be read, because a new id would make the backend take this device
 * for another one. Overlapping calls share one result, so that they never create two ids.
 */
export function getDeviceId(): Promise<string> {
  asking ??= readOrMake().finally(() => {
    asking = undefined;
  });
  return asking;
}

async function readOrMake(): Promise<string> {
  const stored = await readItemForChange(KEY);
  if (stored && /^[0-9a-f]{16}$/.test(stored)) return stored;
  const made = randomHex(16);
  await setItem(KEY, made);
  return made;
}
