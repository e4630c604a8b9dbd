/** Takes photos of payments and receipts, and makes them small enough for the upload. */

import { readWhole } from "../../base/reading";
import { pictures } from "../../platform/pictures";
import { deleteUnneededPhoto } from "./photoFiles";

/**
 * The longest side that an uploaded photo should have, in pixels. Larger photos are scaled down.
 */
export const PHOTO_MAX_SIDE = 1280;
export const PHOTO_JPEG_QUALITY = 0.7;

/**
 * Opens the camera. If that gives no photo, for example because the user has closed it, opens the
 * gallery. Returns the photo's address; empty if there is none. Never rejects.
 */
export async function takePhoto(): Promise<string> {
  const photo = pictures.takePhoto && (await pictures.takePhoto().catch(() => null));
  const picture = photo ?? (await pictures.pickPicture().catch(() => null));
  return picture ? preparePhoto(picture.uri, picture.width, picture.height) : "";
}

/**
 * Makes a photo smaller if it is too large, and returns its new address. The larger file is then
 * deleted from the cache. Returns the given address if the photo is small enough, if its size isn't
 * known, or if it can't be changed. Never rejects.
 */
export async function preparePhoto(uri: string, width: number, height: number): Promise<string> {
  const address = uri.trim();
  if (address === "") return "";
  const [across, down] = [readWhole(width), readWhole(height)];
  if (across <= 0 || down <= 0) {
    console.warn("[photo] dimensi tak diketahui — lewati resize, pakai URI asli");
    return address;
  }
  if (Math.max(across, down) <= PHOTO_MAX_SIDE) return address;
  const size = across >= down ? { width: PHOTO_MAX_SIDE } : { height: PHOTO_MAX_SIDE };
  try {
    const scaled = (await pictures.scaleToJpeg(address, size, PHOTO_JPEG_QUALITY)).trim();
    if (scaled === "") {
      console.warn("[photo] resize legacy hasil kosong — pakai URI asli");
      return address;
    }
    void deleteUnneededPhoto(address);
    return scaled;
  } catch (error) {
    const message = error instanceof Error ? error.message : String(error);
    console.warn(`[photo] resize gagal — pakai URI asli: ${message}`);
    return address;
  }
}
