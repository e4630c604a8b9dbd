/** Which file holds the till's data. A damaged one is left where it is, and another takes its place. */

import { readForChange, setItem } from "../store";

const KEY = "tamboru.db.file";
const FIRST_FILE = "mervado.db";

/** Rejects when the device's store doesn't say: sales must not go to a file that was left behind. */
export const readFileName = async (): Promise<string> => (await readForChange(KEY)) ?? FIRST_FILE;

/** Named after the moment, so that whoever looks for the old data finds them apart. */
export async function chooseNewFile(now: Date = new Date()): Promise<void> {
  const stamp = now.toISOString().slice(0, 19).replace(/\D/g, "");
  await setItem(KEY, `mervado-${stamp}.db`);
}
