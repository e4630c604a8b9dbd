import { randomHex } from "../../base/ids";
import { ADMIN_ID } from "../../base/seedIds";
import { markPinChangeRequired } from "./pinChange";
import { savePinHash } from "./pinRecords";

/** Keeps the built-in account shut until an owner chooses its PIN: nobody ever learns this one. */
export async function shutBuiltInOwner(): Promise<void> {
  await savePinHash(ADMIN_ID, randomPin());
  await markPinChangeRequired(ADMIN_ID);
}

/** Six digits. */
function randomPin(): string {
  return String(100_000 + (Number.parseInt(randomHex(5), 16) % 900_000));
}
