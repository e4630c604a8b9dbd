/** A picture on this device, with its size in pixels. */
export type Picture = { uri: string; width: number; height: number };

/** Returns null if the user chooses no picture. */
type RequestPicture = () => Promise<Picture | null>;

/** Takes, scales and stores pictures. Any call may reject. */
export type Pictures = {
  /**
   * Takes a photo with the app's own camera. null in browsers: call `pickPicture` there instead,
   * without awaiting anything before, because a browser opens its file dialog only right after a
   * tap. Rejects with an error whose `code` contains "PERMISSION" if the user doesn't allow the
   * camera.
   */
  takePhoto: RequestPicture | null;
  pickPicture: RequestPicture;
  /**
   * Makes a scaled copy and returns its address. Only one side is given; the other keeps the
   * picture's proportions.
   */
  scaleToJpeg: (
    uri: string,
    size: { width: number } | { height: number },
    quality: number,
  ) => Promise<string>;
  /**
   * Copies a picture to a folder that the device doesn't clean up, and returns the copy's address.
   * `owner`: the id of the record to which the picture belongs, such as an expense. Each owner gets
   * a copy of its own. But if `uri` is in that folder already, it is returned unchanged. In
   * browsers, nothing is copied.
   */
  keepFile: (uri: string, owner: string) => Promise<string>;
  /** Whether a picture of this device can still be read. */
  isThere: (uri: string) => Promise<boolean>;
  /** Deletes a copy that `keepFile` has made. Any other file is left alone. */
  deleteKeptFile: (uri: string) => Promise<void>;
  /**
   * Lists the files that `takePhoto`, `pickPicture` and `scaleToJpeg` have written into the cache
   * and that still exist, also those from earlier runs of the app. Empty in browsers.
   */
  listCachedFiles: () => Promise<string[]>;
  /**
   * Deletes a file that `listCachedFiles` lists. Any other file is left alone, for example the
   * user's own picture in the gallery. Does nothing in browsers.
   */
  deleteCachedFile: (uri: string) => Promise<void>;
};
