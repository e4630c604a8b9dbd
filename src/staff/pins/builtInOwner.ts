import { randomHex } from "../../base/ids";
import { ADMIN_ID } from "../../base/seedIds";
import { markPinChangeRequired } from "./pinChangeRequired";
import { savePinHash } from "./pinRecords";

/**
 * Gives the built-in owner a random PIN that nobody knows. The account can't be used until somebody
 * chooses its PIN in the device's setup.
 */
export async function lockBuiltInOwner(): Promise<void> {
  await savePinHash(ADMIN_ID, randomPin());
  await markPinChangeRequired(ADMIN_ID);
}

/** Returns six random digits. */
function randomPin(): string {
  return String(100_000 + (Number.parseInt(randomHex(5), 16) % 900_000));
}
