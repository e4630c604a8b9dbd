import { initDb } from "../../base/db/database";
import { listPhotoPending, postponePhoto } from "../photos/pendingPhotos";
import { askingTerminalId } from "../photos/uploadPhoto";
import { sendPendingPhoto } from "./sendEntry";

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
