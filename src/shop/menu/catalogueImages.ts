/**
 * Remembers which pictures of dishes have loaded since the app started, and which couldn't be
 * shown.
 */

import { isSafeUrl } from "../../base/safeAddress";
import { cachePicture } from "../../platform/pictureCache";

const MAX_ADDRESS_LENGTH = 2048;
const MAX_ADDRESSES = 500;
const loadedUrls = new Set<string>();
const failedUrls = new Set<string>();

const DEFAULT_TIMEOUT_MS = 15_000;
const MIN_TIMEOUT_MS = 3000;
const MAX_TIMEOUT_MS = 60_000;

/**
 * Loads a picture into the cache. Returns false if it couldn't be loaded in time, or if the app has
 * failed to show it before. Never rejects.
 */
export async function prefetchCatalogImage(
  address: string | null | undefined,
  timeoutMs = DEFAULT_TIMEOUT_MS,
): Promise<boolean> {
  const url = cleanAddress(address);
  if (url === "" || failedUrls.has(url)) return false;
  if (loadedUrls.has(url)) return true;
  const limit = Math.min(
    MAX_TIMEOUT_MS,
    Math.max(MIN_TIMEOUT_MS, Math.floor(timeoutMs) || DEFAULT_TIMEOUT_MS),
  );
  let timer: ReturnType<typeof setTimeout> | undefined;
  const tooLate = new Promise<boolean>((resolve) => {
    timer = setTimeout(() => resolve(false), limit);
  });
  const hasLoaded = await Promise.race([cachePicture(url), tooLate]).catch(() => false);
  clearTimeout(timer);
  if (hasLoaded) {
    failedUrls.delete(url);
    addNewest(loadedUrls, url);
  }
  return hasLoaded;
}

export function isCatalogImageReady(address: string | null | undefined): boolean {
  const url = cleanAddress(address);
  return loadedUrls.has(url) && !failedUrls.has(url);
}

/** Remembers that a picture couldn't be shown. It isn't loaded again until the app restarts. */
export function noteCatalogImageError(address: string | null | undefined): void {
  const url = cleanAddress(address);
  if (url === "") return;
  loadedUrls.delete(url);
  addNewest(failedUrls, url);
}

/**
 * Whether it makes sense to show the picture: its address is valid, and no earlier try to show it
 * has failed.
 */
export function canShowPicture(address: string | null | undefined): boolean {
  const url = cleanAddress(address);
  return url !== "" && !failedUrls.has(url);
}

/**
 * Returns the address without spaces around it. Empty if it is too long or isn't safe
 * (`isSafeUrl`).
 */
function cleanAddress(address: string | null | undefined): string {
  const url = address?.trim() ?? "";
  return url.length <= MAX_ADDRESS_LENGTH && isSafeUrl(url) ? url : "";
}

function addNewest(addresses: Set<string>, url: string): void {
  addresses.delete(url);
  addresses.add(url);
  const [oldest] = addresses;
  if (addresses.size > MAX_ADDRESSES && oldest) addresses.delete(oldest);
}
