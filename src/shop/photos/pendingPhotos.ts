/**
 * Stores the queue of expense photos that must still be uploaded. None of these functions rejects.
 */

import { logAndReturn } from "../../base/failures";
import { readList, readRecord, readText } from "../../base/reading";
import { runInOrder } from "../../base/runInOrder";
import { getJSON, setJSON, updateJSON } from "../../base/store";
import { pictures } from "../../platform/pictures";

export type PendingExpensePhoto = {
  expenseId: string;
  /** The photo's file on this device. */
  docPath: string;
  /** When the photo was queued, as ISO time. */
  at: string;
};

export type QueuedPhoto = { rowId: string; docPath: string };

const QUEUE_KEY = "tamboru.expense.photoPending.index";
const photoKeyOf = (expenseId: string) => `tamboru.expense.photoPending.${expenseId}`;

/**
 * Queues an expense's photo for the upload. It replaces an earlier photo of the same expense. On
 * Android the file is copied, because the original is deleted when its form closes. Returns the
 * address of the copy, or of the original if there is no copy.
 */
export async function markPhotoPending(expenseId: string, docPath: string): Promise<string> {
  let storedPath = docPath;
  await runQueueTask(async () => {
    storedPath = await pictures
      .keepFile(docPath, expenseId)
      .catch(logAndReturn("copy a photo", docPath));
    const previousPath = await readPath(expenseId);
    const photo: PendingExpensePhoto = {
      expenseId,
      docPath: storedPath,
      at: new Date().toISOString(),
    };
    await setJSON(photoKeyOf(expenseId), photo);
    await updateQueue((ids) => (ids.includes(expenseId) ? ids : [...ids, expenseId]));
    if (previousPath !== storedPath) await pictures.deleteKeptFile(previousPath);
  });
  return storedPath;
}

/**
 * Removes an expense's photo from the queue, and deletes its copy. With `docPath`, only if the
 * queue still has that file: the user may have replaced it with a newer photo.
 */
export async function clearPhotoPending(expenseId: string, docPath?: string): Promise<void> {
  await runQueueTask(async () => {
    const path = await readPath(expenseId);
    if (docPath !== undefined && docPath !== path) return;
    await updateQueue((ids) => ids.filter((id) => id !== expenseId));
    await setJSON(photoKeyOf(expenseId), null);
    await pictures.deleteKeptFile(path);
  });
}

/** Moves a photo to the end of the queue, so that the others are tried before it. */
export async function movePhotoToEnd(expenseId: string): Promise<void> {
  await runQueueTask(() =>
    updateQueue((ids) =>
      ids.includes(expenseId) ? [...ids.filter((id) => id !== expenseId), expenseId] : ids,
    ),
  );
}

/** Lists the next photos in the queue: `limit` at most, and never more than 50. */
export async function listPhotoPending(limit = 20): Promise<QueuedPhoto[]> {
  const ids = readIds(await getJSON<unknown>(QUEUE_KEY));
  const first = ids.slice(0, Math.min(50, Math.max(1, Math.trunc(limit))));
  const photos = first.map(async (rowId) => ({ rowId, docPath: await readPath(rowId) }));
  return (await Promise.all(photos)).filter(({ docPath }) => docPath !== "");
}

const runQueueTask = (task: () => Promise<unknown>) =>
  runInOrder("pendingPhotos", task).catch(logAndReturn("store a photo for its upload"));

const updateQueue = (edit: (ids: string[]) => string[]) =>
  updateJSON<unknown>(QUEUE_KEY, [], (stored) => edit(readIds(stored)));

const readIds = (stored: unknown) => readList(stored).map(readText);

async function readPath(expenseId: string): Promise<string> {
  const { docPath } = readRecord(await getJSON<unknown>(photoKeyOf(expenseId)));
  return readText(docPath).trim();
}
