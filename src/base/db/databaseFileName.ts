/**
 * Stores the name of the database file. If a file is damaged, the user can begin with a new one.
 * The damaged one isn't deleted.
 */

import { readItemForChange, setItem } from "../store";

const KEY = "tamboru.db.file";
const FIRST_FILE = "mervado.db";

/**
 * Returns the name of the database file. Rejects if the device's store can't be read: otherwise
 * sales could be written to an older, damaged file.
 */
export const readDatabaseFileName = async (): Promise<string> =>
  (await readItemForChange(KEY)) ?? FIRST_FILE;

/**
 * Chooses a new file for the database. Its name contains the time, so that the older files can be
 * told apart.
 */
export async function chooseNewDatabaseFileName(now: Date = new Date()): Promise<void> {
  const stamp = now.toISOString().slice(0, 19).replace(/\D/g, "");
  await setItem(KEY, `mervado-${stamp}.db`);
}
