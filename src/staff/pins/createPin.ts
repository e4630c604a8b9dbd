import { getApiMode } from "../../backend/api/apiMode";
import { createPinOnServer } from "../../backend/api/olderRoutes";
import { clearPinChangeRequired } from "./pinChangeRequired";
import { savePinHash } from "./pinRecords";

/**
 * Stores a user's first PIN of their own. Returns false if the backend hasn't accepted it, or if it
 * couldn't be stored.
 */
export async function createPin(userId: string, pin: string): Promise<boolean> {
  const user = userId.trim();
  if (user === "") return false;
  try {
    if (!(await isAccepted(user, pin))) return false;
    await savePinHash(user, pin);
  } catch {
    return false;
  }
  await clearPinChangeRequired(user);
  return true;
}

/** Whether the backend accepts the PIN. Always true on a device without a backend. */
async function isAccepted(userId: string, pin: string): Promise<boolean> {
  const mode = getApiMode();
  if (mode === "local") return true;
  const { ok, fromDummy } = await createPinOnServer(userId, pin);
  return ok && (mode !== "real" || !fromDummy);
}
