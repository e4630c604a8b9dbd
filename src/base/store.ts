/**
 * Stores settings and small records outside the database, as texts under dotted keys. If the
 * device's store refuses a value, it is written again later. Until then, reads return the older
 * stored value, or the new one if there is none. Calls don't reject unless their comment says so.
 */

import { appState } from "../platform/appState";
import { keyValue } from "../platform/keyValue";
import { logAndReturn, logIfItFails } from "./failures";
import { runInOrder } from "./runInOrder";

const valuesInMemory = new Map<string, string>();

/**
 * Counts the writes and removals of each key, so that a read that began earlier doesn't replace a
 * newer value in `valuesInMemory`.
 */
const changeCounts = new Map<string, number>();

function countChange(key: string): void {
  changeCounts.set(key, (changeCounts.get(key) ?? 0) + 1);
}

export async function getItem(key: string): Promise<string | null> {
  try {
    return await getItemOrReject(key);
  } catch {
    return valuesInMemory.get(key) ?? null;
  }
}

/**
 * Reads a stored text; null if there is none. Unlike `getItem`, it rejects if the device's store
 * can't be read. For callers that would otherwise overwrite a value that they couldn't read.
 */
export async function getItemOrReject(key: string): Promise<string | null> {
  const before = changeCounts.get(key);
  const text = await keyValue.getItem(key);
  if (text === null) return valuesInMemory.get(key) ?? null;
  if (changeCounts.get(key) === before) valuesInMemory.set(key, text);
  return text;
}

const READ_PAUSES_MS = [50, 200];

/**
 * Reads a value that the caller is about to change. If the device's store fails, tries twice more,
 * then rejects. The caller must not write anything then.
 */
export async function readItemForChange(key: string): Promise<string | null> {
  for (const pause of READ_PAUSES_MS) {
    try {
      return await getItemOrReject(key);
    } catch {
      await new Promise((resolve) => setTimeout(resolve, pause));
    }
  }
  return getItemOrReject(key);
}

export async function setItem(key: string, text: string): Promise<void> {
  countChange(key);
  valuesInMemory.set(key, text);
  await change(key, text);
}

export async function removeItem(key: string): Promise<void> {
  countChange(key);
  valuesInMemory.delete(key);
  await change(key, null);
}

/**
 * The changes that the device's store has refused; null stands for a removal. They are repeated
 * after the next change that works, and when the app goes to the background. Otherwise a sign-out,
 * for example, would be undone by the next start.
 */
const refusedChanges = new Map<string, string | null>();
let isAppStateWatched = false;

async function change(key: string, text: string | null): Promise<void> {
  refusedChanges.delete(key);
  if (await write(key, text)) await writeRefused();
}

async function write(key: string, text: string | null): Promise<boolean> {
  const before = changeCounts.get(key);
  try {
    await (text === null ? keyValue.removeItem(key) : keyValue.setItem(key, text));
    return true;
  } catch (error) {
    logAndReturn("write to the device's store")(error);
    if (changeCounts.get(key) === before) refusedChanges.set(key, text);
    watchAppState();
    return false;
  }
}

function watchAppState(): void {
  if (isAppStateWatched) return;
  isAppStateWatched = true;
  appState.subscribe((isActive) => void (isActive || writeRefused()));
}

async function writeRefused(): Promise<void> {
  const retried = [...refusedChanges];
  refusedChanges.clear();
  await Promise.all(retried.map(([key, text]) => write(key, text)));
}

export async function getJSON<T>(key: string, fallback: T): Promise<T>;
export async function getJSON<T>(key: string): Promise<T | undefined>;
export async function getJSON<T>(key: string, fallback?: T): Promise<T | undefined> {
  return parseOr(await getItem(key), fallback);
}

function parseOr<T>(text: string | null, fallback: T): T {
  if (text === null) return fallback;
  try {
    return JSON.parse(text) as T;
  } catch {
    return fallback;
  }
}

export async function setJSON(key: string, value: unknown): Promise<void> {
  await logIfItFails("write a record as text", async () => {
    const text = JSON.stringify(value);
    if (text !== undefined) await setItem(key, text);
  });
}

/**
 * Changes a stored JSON value and returns the new one. `change` gets the stored value, or
 * `fallback` if there is none or if it isn't valid JSON. Calls for the same key run one after
 * another. Rejects if the device's store can't be read or `change` fails; nothing is stored then.
 */
export function updateJSON<T>(
  key: string,
  fallback: T,
  change: (value: T) => T | Promise<T>,
): Promise<T> {
  return runInOrder(key, async () => {
    const value = await change(parseOr(await readItemForChange(key), fallback));
    await setJSON(key, value);
    return value;
  });
}
