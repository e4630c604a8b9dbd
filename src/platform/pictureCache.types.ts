/** Loads a picture into the device's cache. Returns whether that has worked. Never rejects. */
export type CachePicture = (address: string) => Promise<boolean>;
