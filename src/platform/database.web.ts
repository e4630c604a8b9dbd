import type { IsOpenElsewhere, OpenDatabase, RenewEngine, SqlValue } from "./database.types";
import { openExpoDatabase } from "./expoDatabase";

const OPEN_ELSEWHERE = "OpenElsewhere";

// The browser lets one tab open the file, so locks between connections serve nobody: without them
// a transaction takes half the time.
export const openDatabase: OpenDatabase = async (name, onVanished) => {
  if (!(await claimFile(name))) {
    const error = new Error(`${name} is open in another tab`);
    error.name = OPEN_ELSEWHERE;
    throw error;
  }
  if (hasVanished) return beginPageAnew();
  // Once: from then on it is the engine of this page that holds them.
  freePool ??= completePool()
    .then(waitUntilFree)
    .catch(() => {});
  await freePool;
  const pragmas = "PRAGMA locking_mode = EXCLUSIVE; PRAGMA journal_mode = WAL";
  const opening = openExpoDatabase(name, pragmas);
  hasFailed = await opening.then(
    () => false,
    () => true,
  );
  const { run, all, first, exec } = await opening;
  const watch = <T>(answer: Promise<T>): Promise<T> => {
    lookSoon(onVanished);
    return answer.catch(explain);
  };
  return {
    run: (sql, params) => watch(run(sql, params)),
    all: <T>(sql: string, params: readonly SqlValue[]) => watch(all<T>(sql, params)),
    first: <T>(sql: string, params: readonly SqlValue[]) => watch(first<T>(sql, params)),
    exec: (sql) => watch(exec(sql)),
  };
};

/** The browser has thrown the files away while the app was open, as it does in a private window. */
let hasVanished = false;

const LOOK_AFTER_MS = 500;
let isLookDue = false;

/**
 * The engine still has what it had opened, and mostly goes on as if the files were there. So after whatever is read or
 * written, the browser is asked: else a till would sell for hours what the next start of the page has lost.
 */
function lookSoon(onVanished?: () => void): void {
  if (isLookDue) return;
  isLookDue = true;
  setTimeout(async () => {
    isLookDue = false;
    hasVanished ||= await isPoolGone();
    if (hasVanished) onVanished?.();
  }, LOOK_AFTER_MS);
}

/** The engine only says that it can't read, or not even that. What it says of a statement's words is something else. */
async function explain(error: unknown): Promise<never> {
  if (!/Error code 1:/.test(String(error))) hasVanished ||= await isPoolGone();
  throw hasVanished ? new Error("The database file has vanished") : error;
}

async function isPoolGone(): Promise<boolean> {
  try {
    const root = await navigator.storage.getDirectory();
    const folder = await root.getDirectoryHandle(POOL_FOLDER);
    for await (const _ of folder.keys()) return false;
    return true;
  } catch (error) {
    return error instanceof DOMException && error.name === "NotFoundError";
  }
}

let hasFailed = false;

export const renewEngine: RenewEngine = async () => {
  if (hasFailed) await beginPageAnew();
};

/** Until then, the engine holds on to the files that are gone, and never gets over a failed start. */
function beginPageAnew(): Promise<never> {
  window.location.reload();
  return new Promise(() => {});
}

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
let freePool: Promise<void> | undefined;

/**
 * The engine makes a pool of empty files at its first start, and never adds to it. A page that was left in
 * the middle of that leaves too few, and without this no database could be opened there again.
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

/** Only a worker may open such files. It lets go of them at once. */
const ARE_HELD = `onmessage = async ({ data }) => {
  const tries = await Promise.allSettled(data.map((file) => file.createSyncAccessHandle()));
  for (const { value } of tries) value?.close();
  postMessage(tries.some(({ reason }) => reason?.name === "NoModificationAllowedError"));
}`;

const PATIENCE_MS = 5000;

/** On a busy machine the page that was here before holds its files for a moment after it has gone. */
async function waitUntilFree(folder: FileSystemDirectoryHandle): Promise<void> {
  const files: FileSystemHandle[] = [];
  for await (const file of folder.values()) files.push(file);
  const address = URL.createObjectURL(new Blob([ARE_HELD]));
  const worker = new Worker(address);
  const areHeld = () =>
    new Promise<boolean>((resolve, reject) => {
      worker.onmessage = ({ data }) => resolve(data);
      worker.onerror = reject;
      // No start waits for good for an answer that doesn't come.
      setTimeout(resolve, PATIENCE_MS, false);
      worker.postMessage(files);
    });
  const end = performance.now() + PATIENCE_MS;
  while ((await areHeld()) && performance.now() < end) {
    await new Promise((resolve) => setTimeout(resolve, 50));
  }
  worker.terminate();
  URL.revokeObjectURL(address);
}
