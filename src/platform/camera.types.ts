import type { ComponentType } from "react";
import type { Picture } from "./pictures.types";

/** Each view shows what the device's camera sees, and needs no network. */
export type Camera = {
  /** Asks the user, unless they have allowed it before. May fail. */
  allow: () => Promise<boolean>;
  /** Tells of a QR code as often as it sees one. */
  QrView: ComponentType<{ onCode: (code: string) => void }>;
  PhotoView: ComponentType<PhotoViewProps>;
};

export type PhotoViewProps = {
  /**
   * Called when the camera can take a photo, and again after the app was in the background. The given
   * function takes it. It may fail, and may never answer if the view closes meanwhile.
   */
  onReady: (takePhoto: () => Promise<Picture>) => void;
  /** The camera can't be started. */
  onFailure: () => void;
};
