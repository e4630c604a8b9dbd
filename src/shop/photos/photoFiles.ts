/**
 * Deletes the files of photos. The camera, the gallery's dialog and the scaling each write a file
 * into the device's cache, and don't delete it.
 */

import { queryFirst } from "../../base/db/database";
import { logIfItFails } from "../../base/failures";
import { pictures } from "../../platform/pictures";

/** One entry for each screen that shows a photo, and for each task that reads its file. */
const holds = new Set<{ photo: string }>();

/**
 * Keeps a photo's file until the returned function is called. Then deletes it, unless it is still
 * needed elsewhere.
 */
export function holdPhoto(photo: string): () => void {
  const hold = { photo };
  holds.add(hold);
  return () => {
    holds.delete(hold);
    if (photo) void deleteUnneededPhoto(photo);
  };
}

/** Runs a task, and keeps a photo's file meanwhile, even if the screen that shows it closes. */
export async function holdPhotoDuring<T>(photo: string, task: () => Promise<T>): Promise<T> {
  const release = holdPhoto(photo);
  try {
    return await task();
  } finally {
    release();
  }
}

/**
 * Deletes a photo's file from the cache, unless a screen, a task or a stored expense needs it.
 * Never rejects.
 */
export const deleteUnneededPhoto = (photo: string): Promise<void> =>
  logIfItFails("delete a photo", async () => {
    // An expense whose photo couldn't be copied has the address of the cached file.
    const sql = "SELECT id FROM tr_branchexpense WHERE photoPath = ?";
    const expense = await queryFirst(sql, [photo]);
    const isHeld = [...holds].some((hold) => hold.photo === photo);
    if (!expense && !isHeld) await pictures.deleteCachedFile(photo);
  });

/**
 * Deletes the photos that the last run of the app has left in the cache. Call it when the app
 * starts. Never rejects.
 */
export const deleteLeftoverPhotos = (): Promise<void> =>
  logIfItFails("list the photos of the last run", async () => {
    for (const photo of await pictures.listCachedFiles()) await deleteUnneededPhoto(photo);
  });
