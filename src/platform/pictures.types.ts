/** A picture on this device, with its size in pixels. */
export type Picture = { uri: string; width: number; height: number };

/** null when the user takes none. */
type AskForPicture = () => Promise<Picture | null>;

/** Any call may fail. */
export type Pictures = {
  /**
   * null where the app has no camera. Whoever then asks for a picture from the gallery must do it at once:
   * a browser opens its file dialog only right after a tap. Rejects with an error whose `code` has the word
   * "permission" if the user doesn't allow the camera.
   */
  takePhoto: AskForPicture | null;
  pickPicture: AskForPicture;
  /** Gives the address of a new file. The side that isn't named follows the picture's shape. */
  scaleToJpeg: (
    uri: string,
    size: { width: number } | { height: number },
    quality: number,
  ) => Promise<string>;
  /**
   * Puts a copy of its own for each owner where the device doesn't clean up, and gives its address. What is
   * a copy already stays as it is.
   */
  keepFile: (uri: string, owner: string) => Promise<string>;
  /** Whether a picture of this device can still be read. */
  isThere: (uri: string) => Promise<boolean>;
  /** Deletes such a copy, and nothing else. */
  deleteKeptFile: (uri: string) => Promise<void>;
};
