import type { ComponentType } from "react";
import type { Picture } from "./pictures.types";

/** Each view shows what the device's camera sees, and needs no network. */
export type Camera = {
  /** Asks the user, unless they have allowed it before. May fail. */
  allow: () => Promise<boolean>;
  QrView: ComponentType<QrViewProps>;
  PhotoView: ComponentType<PhotoViewProps>;
};

/** `onCode` is called with a QR code as often as the camera sees one. */
export type QrViewProps = { onCode: (code: string) => void };

export type PhotoViewProps = {
  /**
   * Called when the camera can take a photo, and again after the app was in the background. The given
   * function takes it. It may fail, and may never answer if the view closes meanwhile.
   */
  onReady: (takePhoto: () => Promise<Picture>) => void;
  /** The camera can't be started. */
  onFailure: () => void;
};
