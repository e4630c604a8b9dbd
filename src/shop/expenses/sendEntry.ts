import { keepFromPush } from "../../backend/outbox/askedLive";
import { noteMoneyBooked } from "../../backend/outbox/changedRows";
import { isAheadOfDrawer } from "../../backend/outbox/drawerLine";
import { queryFirst, withTransaction } from "../../base/db/database";
import { readText, readWhole } from "../../base/reading";
import { pictures } from "../../platform/pictures";
import { clearPhotoPending, type PendingPhoto } from "../photos/pendingPhotos";
import { isRemotePhoto, uploadExpensePhotoFirst } from "../photos/uploadPhoto";
import { clientExpenseOf } from "./clientExpense";
import { postExpenseToTerminal } from "./postExpense";

/** `gone`: the entry was deleted, or its photo. */
type SendOutcome = "arrived" | "gone" | "waiting";

/** Entries that are on their way. Their photos weigh too much to be sent twice. */
const underWay = new Set<string>();

/**
 * Tells the backend of an entry that was just stored. It hears of it also when the photo can't be sent.
 * `waiting`: something of it is left for the next push, or the next look at the waiting photos.
 */
export async function sendNewEntry(rowId: string, photo: string): Promise<SendOutcome> {
  underWay.add(rowId);
  // The push has another route for it, and the merchant may not see that both bring the same money.
  const leaveToPush = keepFromPush(rowId);
  try {
    const uploaded = photo === "" ? "" : await uploadExpensePhotoFirst(photo);
    return await post(rowId, photo, uploaded);
  } finally {
    underWay.delete(rowId);
    leaveToPush();
  }
}

/** Rejects when the entry's row can't be read or written. */
export async function sendPendingPhoto({ rowId, docPath }: PendingPhoto): Promise<SendOutcome> {
  if (underWay.has(rowId)) return "waiting";
  if (isRemotePhoto(docPath)) {
    await clearPhotoPending(rowId, docPath);
    return "arrived";
  }
  if (!(await pictures.isThere(docPath).catch(() => true))) {
    await forgetPhoto(rowId, docPath);
    return "gone";
  }
  const uploaded = await uploadExpensePhotoFirst(docPath);
  return uploaded === "" ? "waiting" : post(rowId, docPath, uploaded);
}

async function post(rowId: string, photo: string, uploaded: string): Promise<SendOutcome> {
  const row = await queryFirst(ENTRY, [rowId]);
  if (!row) {
    await clearPhotoPending(rowId, photo);
    return "gone";
  }
  if (await isAheadOfDrawer("tr_branchexpense", rowId)) return "waiting";
  const answer = await postExpenseToTerminal({
    rowId,
    ...clientExpenseOf(rowId),
    amount: readWhole(row.amount),
    note: readText(row.note),
    occurredAt: readText(row.expenseDate || row.createdAt) || new Date().toISOString(),
    ...(uploaded && { photoUrl: uploaded }),
  });
  if (!answer.posted) return "waiting";
  await noteMoneyBooked("tr_branchexpense", rowId);
  if (photo === "") return "arrived";
  const isNamed = isRemotePhoto(answer.photoUrl);
  // A new entry whose answer names no photo may stand there without it.
  if (uploaded === "" || (!answer.duplicate && !isNamed)) return "waiting";
  await setPhotoAddress(rowId, isNamed ? answer.photoUrl : uploaded);
  await clearPhotoPending(rowId, photo);
  return "arrived";
}

const ENTRY = "SELECT amount, note, expenseDate, createdAt FROM tr_branchexpense WHERE id = ?";

/** A browser loses its photos with the page. Whoever waited for one would wait for good. */
async function forgetPhoto(rowId: string, photo: string): Promise<void> {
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
