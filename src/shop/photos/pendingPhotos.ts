/**
 * Photos of expenses that the backend still lacks, by the expense's row: one record for each, and the order
 * in which they are to be sent. Nothing here fails.
 */

import { noteFailure } from "../../base/failures";
import { readList, readRecord, readText } from "../../base/reading";
import { getJSON, setJSON, updateJSON } from "../../base/store";
import { inTurn } from "../../base/turns";
import { pictures } from "../../platform/pictures";

export type PendingExpensePhoto = {
  expenseId: string;
  /** Where the photo lies on this device. */
  docPath: string;
  /** Since when it waits, as ISO time. */
  at: string;
};

export type PendingPhoto = { rowId: string; docPath: string };

const ORDER = "tamboru.expense.photoPending.index";
const recordOf = (expenseId: string) => `tamboru.expense.photoPending.${expenseId}`;

/**
 * Takes the place of an earlier photo of the same expense. The device may clean up the given file; gives the
 * address of the copy that it leaves alone.
 */
export async function markPhotoPending(expenseId: string, docPath: string): Promise<string> {
  let kept = docPath;
  await change(async () => {
    kept = await pictures.keepFile(docPath, expenseId).catch(noteFailure("copy a photo", docPath));
    const before = await readPath(expenseId);
    const photo: PendingExpensePhoto = {
      expenseId,
      docPath: kept,
      at: new Date().toISOString(),
    };
    await setJSON(recordOf(expenseId), photo);
    await changeOrder((ids) => (ids.includes(expenseId) ? ids : [...ids, expenseId]));
    if (before !== kept) await pictures.deleteKeptFile(before);
  });
  return kept;
}

/** Given a path, it forgets that photo alone: by now another may have taken its place. */
export async function clearPhotoPending(expenseId: string, docPath?: string): Promise<void> {
  await change(async () => {
    const path = await readPath(expenseId);
    if (docPath !== undefined && docPath !== path) return;
    await changeOrder((ids) => ids.filter((id) => id !== expenseId));
    await setJSON(recordOf(expenseId), null);
    await pictures.deleteKeptFile(path);
  });
}

/** Lets the others go first the next time. */
export async function postponePhoto(expenseId: string): Promise<void> {
  await change(() =>
    changeOrder((ids) =>
      ids.includes(expenseId) ? [...ids.filter((id) => id !== expenseId), expenseId] : ids,
    ),
  );
}

/** The first ones, at most 50. */
export async function listPhotoPending(limit = 20): Promise<PendingPhoto[]> {
  const ids = readIds(await getJSON<unknown>(ORDER));
  const first = ids.slice(0, Math.min(50, Math.max(1, Math.trunc(limit))));
  const photos = first.map(async (rowId) => ({ rowId, docPath: await readPath(rowId) }));
  return (await Promise.all(photos)).filter(({ docPath }) => docPath !== "");
}

const change = (task: () => Promise<unknown>) =>
  inTurn("pendingPhotos", task).catch(noteFailure("keep a photo that waits"));

const changeOrder = (edit: (ids: string[]) => string[]) =>
  updateJSON<unknown>(ORDER, [], (stored) => edit(readIds(stored)));

const readIds = (stored: unknown) => readList(stored).map(readText);

async function readPath(expenseId: string): Promise<string> {
  const { docPath } = readRecord(await getJSON<unknown>(recordOf(expenseId)));
  return readText(docPath).trim();
}
