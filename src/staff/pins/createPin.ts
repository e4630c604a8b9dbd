import { getApiMode } from "../../backend/api/apiMode";
import { createPinOnServer } from "../../backend/api/olderRoutes";
import { clearPinChangeRequired } from "./pinChange";
import { savePinHash } from "./pinRecords";

/** Gives a user a first PIN of their own; false when it has not been kept. */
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

/** A device without a backend decides alone. */
async function isAccepted(userId: string, pin: string): Promise<boolean> {
  const mode = getApiMode();
  if (mode === "local") return true;
  const { ok, fromDummy } = await createPinOnServer(userId, pin);
  return ok && (mode !== "real" || !fromDummy);
}
