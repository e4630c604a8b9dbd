import { query, run } from "../../base/db/database";
import { verifyPinHash } from "../../session/pinHash";
import { readStoredPinRecord, savePinHash } from "../../staff/pins/pinRecords";
import { logSeedFailure } from "./logSeedFailure";
import { setSeedMark } from "./seedMarks";

type LegacyPin = { id: string; pinHash: string | null; password: string | null };

/**
 * Moves PINs out of the user table, where older app versions stored them as plain text. Only their
 * hashes are stored, as `savePinHash` does it. A PIN that can't be moved is tried again at the next
 * start. Never rejects.
 */
export async function migrateLegacyPinColumns(): Promise<void> {
  const users = await query<LegacyPin>(
    "SELECT id, pinHash, password FROM ms_posuser WHERE pinHash IS NOT NULL OR password IS NOT NULL",
  ).catch(() => null);
  if (!users) return;
  let isDone = true;
  for (const user of users) {
    try {
      await movePin(user);
    } catch (error) {
      isDone = false;
      logSeedFailure(`migrasi PIN legacy ${user.id} gagal, baris dipertahankan`, error);
    }
  }
  if (!isDone) return;
  await setSeedMark("pins").catch((error) =>
    logSeedFailure("migrateLegacyPinColumns dilewati", error),
  );
}

/** Moves one user's PIN. If the user has chosen another PIN since, that one stays. */
async function movePin({ id, pinHash, password }: LegacyPin): Promise<void> {
  const pin = pinHash || password;
  if (pin && !(await readStoredPinRecord(id))) {
    await savePinHash(id, pin);
    if (!verifyPinHash(pin, await readStoredPinRecord(id))) {
      throw new Error("PIN tidak tersimpan");
    }
  }
  await run("UPDATE ms_posuser SET pinHash = NULL, password = NULL WHERE id = ?", [id]);
}
