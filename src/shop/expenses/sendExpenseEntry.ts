import { mustCashAwaitDrawer } from "../../backend/outbox/cashSendOrder";
import { markMoneyRowBooked } from "../../backend/outbox/changedRows";
import { lockForDirectSend } from "../../backend/outbox/directSends";
import { queryFirst, withTransaction } from "../../base/db/database";
import { readText, readWhole } from "../../base/reading";
import { pictures } from "../../platform/pictures";
import { clearPhotoPending, type QueuedPhoto } from "../photos/pendingPhotos";
import { isRemotePhoto, uploadExpensePhotoFirst } from "../photos/uploadPhoto";
import { expenseIdAndKindOf } from "./expenseIdAndKind";
import { postExpenseToTerminal } from "./postExpense";

/** `gone`: the entry or its photo was deleted. `waiting`: something still has to be sent. */
type SendOutcome = "arrived" | "gone" | "waiting";

/** The ids of new entries that are being sent. Their photos are too large to be sent twice. */
const sendingIds = new Set<string>();

/**
 * Sends a new entry to the backend, with its photo if that can be uploaded. Returns `waiting` if
 * the entry or its photo couldn't be sent. The next push, or the next retry of the queued photos,
 * then sends it.
 */
export async function sendExpenseEntry(rowId: string, photo: string): Promise<SendOutcome> {
  sendingIds.add(rowId);
  // Locks the entry against the push. The push uses another route, and the backend may not notice
  // that both send the same expense.
  const unlockEntry = lockForDirectSend(rowId);
  try {
    const uploadedUrl = photo === "" ? "" : await uploadExpensePhotoFirst(photo);
    return await postEntry(rowId, photo, uploadedUrl);
  } finally {
    sendingIds.delete(rowId);
    unlockEntry();
  }
}

/**
 * Sends the queued photo of an entry, together with the entry. If the photo's file no longer
 * exists, removes the photo from the entry. Rejects if the entry's row can't be read or written.
 */
export async function sendPendingPhoto({ rowId, docPath }: QueuedPhoto): Promise<SendOutcome> {
  if (sendingIds.has(rowId)) return "waiting";
  if (isRemotePhoto(docPath)) {
    await clearPhotoPending(rowId, docPath);
    return "arrived";
  }
  if (!(await pictures.isThere(docPath).catch(() => true))) {
    await removePhoto(rowId, docPath);
    return "gone";
  }
  const uploadedUrl = await uploadExpensePhotoFirst(docPath);
  return uploadedUrl === "" ? "waiting" : postEntry(rowId, docPath, uploadedUrl);
}

async function postEntry(rowId: string, photo: string, uploadedUrl: string): Promise<SendOutcome> {
  const row = await queryFirst(ENTRY_QUERY, [rowId]);
  if (!row) {
    await clearPhotoPending(rowId, photo);
    return "gone";
  }
  if (await mustCashAwaitDrawer("tr_branchexpense", rowId)) return "waiting";
  const answer = await postExpenseToTerminal({
    rowId,
    ...expenseIdAndKindOf(rowId),
    amount: readWhole(row.amount),
    note: readText(row.note),
    occurredAt: readText(row.expenseDate || row.createdAt) || new Date().toISOString(),
    ...(uploadedUrl && { photoUrl: uploadedUrl }),
  });
  if (!answer.posted) return "waiting";
  await markMoneyRowBooked("tr_branchexpense", rowId);
  if (photo === "") return "arrived";
  const hasPhotoAddress = isRemotePhoto(answer.photoUrl);
  // Either the photo wasn't uploaded, or the backend has returned no photo for a new entry: it may
  // have stored the entry without it.
  if (uploadedUrl === "" || (!answer.duplicate && !hasPhotoAddress)) return "waiting";
  await setPhotoAddress(rowId, hasPhotoAddress ? answer.photoUrl : uploadedUrl);
  await clearPhotoPending(rowId, photo);
  return "arrived";
}

const ENTRY_QUERY =
  "SELECT amount, note, expenseDate, createdAt FROM tr_branchexpense WHERE id = ?";

/**
 * Removes a photo that no longer exists from its entry. Browsers lose photos when the page is
 * closed, and such a photo would stay queued for ever.
 */
async function removePhoto(rowId: string, photo: string): Promise<void> {
  await withTransaction(async (tx) => {
    const params = [rowId, photo];
    await tx.run(
      "UPDATE tr_branchexpense SET photoPath = NULL WHERE id = ? AND photoPath = ?",
      params,
    );
    await tx.run(
      "DELETE FROM tr_branchexpensedocument WHERE expenseId = ? AND docPath = ?",
      params,
    );
  });
  await clearPhotoPending(rowId, photo);
}

function setPhotoAddress(rowId: string, address: string): Promise<void> {
  return withTransaction(async (tx) => {
    await tx.run("UPDATE tr_branchexpense SET photoPath = ? WHERE id = ?", [address, rowId]);
    await tx.run(
      `UPDATE tr_branchexpensedocument SET docPath = ?, syncDate = ?
       WHERE expenseId = ? AND docType = 'photo'`,
      [address, new Date().toISOString(), rowId],
    );
  });
}
