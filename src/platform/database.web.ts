import type { IsOpenElsewhere, OpenDatabase } from "./database.types";
import { openExpoDatabase } from "./expoDatabase";

const OPEN_ELSEWHERE = "OpenElsewhere";

// The browser lets one tab open the file, so locks between connections serve nobody: without them
// a transaction takes half the time.
export const openDatabase: OpenDatabase = async (name) => {
  if (!(await claimFile(name))) {
    const error = new Error(`${name} is open in another tab`);
    error.name = OPEN_ELSEWHERE;
    throw error;
  }
  await completePool().catch(() => {});
  return openExpoDatabase(name, "PRAGMA locking_mode = EXCLUSIVE; PRAGMA journal_mode = WAL");
};

export const isOpenElsewhere: IsOpenElsewhere = (error) =>
  error instanceof Error && error.name === OPEN_ELSEWHERE;

const claimed = new Set<string>();

/**
 * Whether this tab has the file, from now until it closes. Asked before the engine touches the file:
 * once refused there, the engine would fail for other reasons even when the file has become free.
 */
function claimFile(name: string): Promise<boolean> {
  if (claimed.has(name)) return Promise.resolve(true);
  return new Promise((resolve, reject) => {
    navigator.locks
      .request(`tamboru ${name}`, { ifAvailable: true }, (lock) => {
        resolve(lock !== null);
        if (lock === null) return;
        claimed.add(name);
        return new Promise(() => {});
      })
      .catch(reject);
  });
}

const POOL_FOLDER = "expo-sqlite";
const POOL_SIZE = 6;

/**
 * The engine makes a pool of empty files at its first start, and never adds to it. A page that was left in
 * the middle of that leaves too few, and without this no database could be opened there again.
 */
async function completePool(): Promise<void> {
  const root = await navigator.storage.getDirectory();
  const folder = await root.getDirectoryHandle(POOL_FOLDER, { create: true });
  let missing = POOL_SIZE;
  for await (const _ of folder.keys()) missing -= 1;
  for (; missing > 0; missing--) {
    await folder.getFileHandle(`spare-${missing}`, { create: true });
  }
}
