import type { ComponentType } from "react";
import type { Picture } from "./pictures.types";

/**
 * The device's camera. It works without a network. In browsers, it is never allowed, and both views
 * stay empty.
 */
export type DeviceCamera = {
  /**
   * Asks the user for permission, unless they have given it or refused it for good. Returns whether
   * the camera is allowed. May reject.
   */
  allow: () => Promise<boolean>;
  QrView: ComponentType<QrViewProps>;
  PhotoView: ComponentType<PhotoViewProps>;
};

/** `onCode` is called again and again while the camera sees a QR code. */
export type QrViewProps = { onCode: (code: string) => void };

export type PhotoViewProps = {
  /**
   * Called when the camera is ready, and again after the app was in the background. `takePhoto`
   * takes a photo. It may reject, and never settles if the view is closed meanwhile.
   */
  onReady: (takePhoto: () => Promise<Picture>) => void;
  /** Called if no camera can be started. */
  onFailure: () => void;
};
