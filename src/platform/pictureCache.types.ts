/** Fetches a picture into the device's own cache, and says whether that has worked. Never fails. */
export type CachePicture = (address: string) => Promise<boolean>;
