import { initDb } from "../../base/db/database";
import { listPhotoPending, movePhotoToEnd } from "../photos/pendingPhotos";
import { terminalIdForRequests } from "../photos/uploadPhoto";
import { sendPendingPhoto } from "./sendExpenseEntry";

/**
 * Sends the queued photos of expenses one after another, `limit` at most. Returns how many were
 * sent. Never rejects.
 */
export async function retryPendingExpensePhotos(limit = 10): Promise<number> {
  const photos = await listPhotoPending(limit);
  if (photos.length === 0 || terminalIdForRequests() === "") return 0;
  let arrived = 0;
  try {
    await initDb();
  } catch {
    return 0;
  }
  for (const photo of photos) {
    const outcome = await sendPendingPhoto(photo).catch(() => "waiting");
    if (outcome === "arrived") arrived += 1;
    if (outcome === "waiting") await movePhotoToEnd(photo.rowId);
  }
  return arrived;
}
