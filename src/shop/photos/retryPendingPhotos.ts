import { initDb, queryFirst, withTransaction } from "../../base/db/database";
import { readText, readWhole } from "../../base/reading";
import { clientExpenseOf } from "../expenses/clientExpense";
import {
  clearPhotoPending,
  listPhotoPending,
  type PendingPhoto,
  postponePhoto,
} from "./pendingPhotos";
import { postExpenseToTerminal } from "./postExpense";
import { askingTerminalId, isRemotePhoto, uploadExpensePhotoFirst } from "./uploadPhoto";

/** Sends photos that wait, one after the other, and gives how many have arrived. Never fails. */
export async function retryPendingExpensePhotos(limit = 10): Promise<number> {
  const photos = await listPhotoPending(limit);
  if (photos.length === 0 || askingTerminalId() === "") return 0;
  let arrived = 0;
  try {
    await initDb();
  } catch {
    return 0;
  }
  for (const photo of photos) {
    const outcome = await sendPendingPhoto(photo).catch(() => "waiting");
    if (outcome === "arrived") arrived += 1;
    if (outcome === "waiting") await postponePhoto(photo.rowId);
  }
  return arrived;
}

/** `gone`: the expense was deleted. Rejects when its row can't be read or written. */
export async function sendPendingPhoto({
  rowId,
  docPath,
}: PendingPhoto): Promise<"arrived" | "gone" | "waiting"> {
  if (isRemotePhoto(docPath)) {
    await clearPhotoPending(rowId, docPath);
    return "arrived";
  }
  const uploaded = await uploadExpensePhotoFirst(docPath);
  if (uploaded === "") return "waiting";
  const row = await queryFirst(EXPENSE, [rowId]);
  if (!row) {
    await clearPhotoPending(rowId, docPath);
    return "gone";
  }
  const answer = await postExpenseToTerminal({
    rowId,
    ...clientExpenseOf(rowId),
    amount: readWhole(row.amount),
    note: readText(row.note),
    occurredAt: readText(row.expenseDate || row.createdAt) || new Date().toISOString(),
    photoUrl: uploaded,
  });
  const isNamed = isRemotePhoto(answer.photoUrl);
  // A new expense whose answer names no photo may stand there without it.
  if (!answer.duplicate && !isNamed) return "waiting";
  await setPhotoAddress(rowId, isNamed ? answer.photoUrl : uploaded);
  await clearPhotoPending(rowId, docPath);
  return "arrived";
}

const EXPENSE = "SELECT amount, note, expenseDate, createdAt FROM tr_branchexpense WHERE id = ?";

function setPhotoAddress(rowId: string, address: string): Promise<void> {
  return withTransaction(async (tx) => {
    await tx.run("UPDATE tr_branchexpense SET photoPath = ? WHERE id = ?", [address, rowId]);
    await tx.run(
      "UPDATE tr_branchexpensedocument SET docPath = ? WHERE expenseId = ? AND docType = 'photo'",
      [address, rowId],
    );
  });
}
