import { randomHex } from "../../base/ids";
import { readForChange, setItem } from "../../base/store";

const KEY = "tamboru.device.id";

let asking: Promise<string> | undefined;

/**
 * What the backend knows this device by. It is made once, and never because the store doesn't answer:
 * then it rejects, since with another id this would be another device. Calls that overlap share the
 * answer, so that two of them never make two ids.
 */
export function getDeviceId(): Promise<string> {
  asking ??= readOrMake().finally(() => {
    asking = undefined;
  });
  return asking;
}

async function readOrMake(): Promise<string> {
  const stored = await readForChange(KEY);
  if (stored && /^[0-9a-f]{16}$/.test(stored)) return stored;
  const made = randomHex(16);
  await setItem(KEY, made);
  return made;
}
