import type {
  IsOpenInOtherTab,
  OpenDatabase,
  ReloadPageIfOpeningFailed,
  SqlValue,
} from "./database.types";
import { openExpoDatabase } from "./expoDatabase";

const OPEN_IN_OTHER_TAB = "OpenElsewhere";

// Uses exclusive locking, because only one tab can open the file. That halves the time of a
// transaction.
export const openDatabase: OpenDatabase = async (name, onVanished) => {
  if (!(await lockFile(name))) {
    const error = new Error(`${name} is open in another tab`);
    error.name = OPEN_IN_OTHER_TAB;
    throw error;
  }
  if (hasVanished) return reloadPage();
  // Done once only. Afterwards, this page's own engine holds the files.
  poolPreparation ??= completePool()
    .then(waitUntilFree)
    .catch(() => {});
  await poolPreparation;
  const pragmas = "PRAGMA locking_mode = EXCLUSIVE; PRAGMA journal_mode = WAL";
  const opening = openExpoDatabase(name, pragmas);
  hasOpeningFailed = await opening.then(
    () => false,
    () => true,
  );
  const { run, all, first, exec } = await opening;
  const withFileCheck = <T>(answer: Promise<T>): Promise<T> => {
    checkFilesSoon(onVanished);
    return answer.catch(throwClearError);
  };
  return {
    run: (sql, params) => withFileCheck(run(sql, params)),
    all: <T>(sql: string, params: readonly SqlValue[]) => withFileCheck(all<T>(sql, params)),
    first: <T>(sql: string, params: readonly SqlValue[]) => withFileCheck(first<T>(sql, params)),
    exec: (sql) => withFileCheck(exec(sql)),
  };
};

/**
 * Whether the browser has deleted the files while the app was open, as it does in a private window.
 */
let hasVanished = false;

const CHECK_DELAY_MS = 500;
let isCheckPlanned = false;

/**
 * Checks a moment later whether the database files still exist, and calls `onVanished` if not.
 * Called for each statement, because the engine mostly goes on without the files. A till would then
 * sell for hours, and lose all these sales when the page is loaded again.
 */
function checkFilesSoon(onVanished?: () => void): void {
  if (isCheckPlanned) return;
  isCheckPlanned = true;
  setTimeout(async () => {
    isCheckPlanned = false;
    hasVanished ||= await areFilesDeleted();
    if (hasVanished) onVanished?.();
  }, CHECK_DELAY_MS);
}

/**
 * Throws a clear error if the files are gone, else the engine's own error. Code 1 means a mistake
 * in the statement, so the files aren't checked then.
 */
async function throwClearError(error: unknown): Promise<never> {
  if (!/Error code 1:/.test(String(error))) hasVanished ||= await areFilesDeleted();
  throw hasVanished ? new Error("The database file has vanished") : error;
}

async function areFilesDeleted(): Promise<boolean> {
  try {
    const root = await navigator.storage.getDirectory();
    const folder = await root.getDirectoryHandle(POOL_FOLDER);
    for await (const _ of folder.keys()) return false;
    return true;
  } catch (error) {
    return error instanceof DOMException && error.name === "NotFoundError";
  }
}

let hasOpeningFailed = false;

export const reloadPageIfOpeningFailed: ReloadPageIfOpeningFailed = async () => {
  if (hasOpeningFailed) await reloadPage();
};

/**
 * Reloads the page. Without that, the database engine keeps deleted files open, and stays broken
 * after a failed start.
 */
function reloadPage(): Promise<never> {
  window.location.reload();
  return new Promise(() => {});
}

export const isOpenInOtherTab: IsOpenInOtherTab = (error) =>
  error instanceof Error && error.name === OPEN_IN_OTHER_TAB;

const lockedFiles = new Set<string>();

/**
 * Locks the file for this page until the page is closed or reloaded. Returns false if another tab
 * has it. Call it before the engine opens the file: after a refusal, the engine would fail even
 * when the file is free again.
 */
function lockFile(name: string): Promise<boolean> {
  if (lockedFiles.has(name)) return Promise.resolve(true);
  return new Promise((resolve, reject) => {
    navigator.locks
      .request(`tamboru ${name}`, { ifAvailable: true }, (lock) => {
        resolve(lock !== null);
        if (lock === null) return;
        lockedFiles.add(name);
        return new Promise(() => {});
      })
      .catch(reject);
  });
}

const POOL_FOLDER = "expo-sqlite";
const POOL_SIZE = 6;
let poolPreparation: Promise<void> | undefined;

/**
 * Adds missing files to the engine's pool of empty files. The engine creates the pool at its first
 * start only. If the page was closed during that, no database could be opened any more.
 */
async function completePool(): Promise<FileSystemDirectoryHandle> {
  const root = await navigator.storage.getDirectory();
  const folder = await root.getDirectoryHandle(POOL_FOLDER, { create: true });
  let missing = POOL_SIZE;
  for await (const _ of folder.keys()) missing -= 1;
  for (; missing > 0; missing--) {
    await folder.getFileHandle(`spare-${missing}`, { create: true });
  }
  return folder;
}

/**
 * The code of a worker that checks whether another page still has the files open. Only a worker can
 * open such files. It closes them again immediately.
 */
const CHECK_LOCKS_SCRIPT = `onmessage = async ({ data }) => {
  const tries = await Promise.allSettled(data.map((file) => file.createSyncAccessHandle()));
  for (const { value } of tries) value?.close();
  postMessage(tries.some(({ reason }) => reason?.name === "NoModificationAllowedError"));
}`;

const MAX_WAIT_MS = 5000;

/**
 * Waits until the page that was open before has released the files, but gives up after some
 * seconds. On a busy machine, this takes a moment.
 */
async function waitUntilFree(folder: FileSystemDirectoryHandle): Promise<void> {
  const files: FileSystemHandle[] = [];
  for await (const file of folder.values()) files.push(file);
  const address = URL.createObjectURL(new Blob([CHECK_LOCKS_SCRIPT]));
  const worker = new Worker(address);
  const areFilesOpen = () =>
    new Promise<boolean>((resolve, reject) => {
      worker.onmessage = ({ data }) => resolve(data);
      worker.onerror = reject;
      // If the worker doesn't answer, the app starts all the same.
      setTimeout(resolve, MAX_WAIT_MS, false);
      worker.postMessage(files);
    });
  const end = performance.now() + MAX_WAIT_MS;
  while ((await areFilesOpen()) && performance.now() < end) {
    await new Promise((resolve) => setTimeout(resolve, 50));
  }
  worker.terminate();
  URL.revokeObjectURL(address);
}
