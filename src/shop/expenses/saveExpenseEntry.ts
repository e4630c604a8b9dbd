import { enqueueOutboxPhysical } from "../../backend/outbox/changedRows";
import { storeEntry } from "../../backend/outbox/storedEntries";
import { initDb, queryFirst, withTransaction } from "../../base/db/database";
import { uuidv7 } from "../../base/ids";
import { readText } from "../../base/reading";
import { getBranchId } from "../../session/binding";
import { getSession } from "../../session/session";
import { findOpenShiftId } from "../drawer/shiftLog";
import { clearPhotoPending, markPhotoPending } from "../photos/pendingPhotos";
import { holdPhotoDuring } from "../photos/photoFiles";
import { isRemotePhoto } from "../photos/uploadPhoto";
import { type CashMoveEntry, createCashMoveEntry, sendCashMove } from "../shifts/sendShiftChanges";
import { sendExpenseEntry } from "./sendExpenseEntry";

/** A new expense or petty cash entry. */
export type NewExpenseEntry = {
  kind: "EXPENSE" | "PETTY_CASH";
  /** Below 0 if the cash was taken out of the drawer. */
  amount: number;
  account: string;
  note: string;
  /** The photo's file on this device; empty without a photo. */
  photo: string;
};

/**
 * The photo after an attempt to send the entry. `photo`: its web address once it is uploaded, until
 * then its file on this device; empty without a photo.
 */
type SentPhoto = { photo: string; isPhotoWaiting: boolean };

type SavedEntry = {
  id: string;
  /** The photo's file or web address; empty without a photo. */
  photo: string;
  /** Resolves when the entry was sent to the backend, or couldn't be sent. */
  told: Promise<SentPhoto>;
};

/**
 * Stores an expense or a petty cash entry, and sends it in the background. If sending fails, the
 * next push sends it again. Rejects if the entry can't be stored.
 */
export function saveExpenseEntry(entry: NewExpenseEntry): Promise<SavedEntry> {
  // The user may close the form before its photo is copied.
  return holdPhotoDuring(entry.photo, () => storeAndSend(entry));
}

async function storeAndSend(entry: NewExpenseEntry): Promise<SavedEntry> {
  const id = `${entry.kind === "EXPENSE" ? "EX" : "PC"}-${uuidv7()}`;
  const givenPhoto = entry.photo.trim();
  const isLocalPhoto = givenPhoto !== "" && !isRemotePhoto(givenPhoto);
  const cashMove =
    entry.kind === "PETTY_CASH" ? await createCashMoveEntry(entry.amount, entry.note) : null;
  const photo = isLocalPhoto ? await markPhotoPending(id, givenPhoto) : givenPhoto;
  try {
    await insertExpenseEntry(id, { ...entry, photo }, cashMove);
  } catch (error) {
    if (isLocalPhoto) await clearPhotoPending(id);
    throw error;
  }
  if (cashMove) void sendCashMove(cashMove);
  return { id, photo, told: sendAndReadPhoto(id, photo) };
}

async function sendAndReadPhoto(id: string, photo: string): Promise<SentPhoto> {
  const outcome = await sendExpenseEntry(id, photo).catch(() => "waiting");
  if (outcome !== "arrived")
    return { photo, isPhotoWaiting: photo !== "" && !isRemotePhoto(photo) };
  const row = await queryFirst("SELECT photoPath FROM tr_branchexpense WHERE id = ?", [id]).catch(
    () => null,
  );
  return { photo: readText(row?.photoPath), isPhotoWaiting: false };
}

async function insertExpenseEntry(
  id: string,
  { kind, amount, account, note, photo }: NewExpenseEntry,
  cashMove: CashMoveEntry | null,
): Promise<void> {
  const { userId, username, name } = getSession() ?? {};
  const at = new Date().toISOString();
  await initDb();
  await withTransaction(async (tx) => {
    await tx.run(
      `INSERT INTO tr_branchexpense
         (id, branchId, coaId, coaName, amount, note, userId, expenseDate, photoPath, syncDate, createdAt,
          shiftId)
       VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, NULL, ?, ?)`,
      [
        id,
        getBranchId(),
        account,
        account,
        amount,
        note,
        userId || username || name || null,
        at,
        photo || null,
        at,
        await findOpenShiftId(tx),
      ],
    );
    if (photo) {
      await tx.run(
        `INSERT INTO tr_branchexpensedocument (id, expenseId, docPath, docType, syncDate)
         VALUES (?, ?, ?, 'photo', ?)`,
        // A photo that already has a web address needn't be uploaded, so it counts as sent.
        [
          (kind === "EXPENSE" ? "doc-" : "") + uuidv7(),
          id,
          photo,
          isRemotePhoto(photo) ? at : null,
        ],
      );
    }
    await enqueueOutboxPhysical("tr_branchexpense", id, "insert", tx);
    if (cashMove) await storeEntry(cashMove, tx);
  });
}
