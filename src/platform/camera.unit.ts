import { useEffect } from "react";
import type { DeviceCamera } from "./camera.types";

/** Lets a test allow the camera. */
export const unitCamera = {
  isAllowed: false,
  /** A test calls this with a QR code that the camera then reads. null while no camera runs. */
  emit: null as ((code: string) => void) | null,
};

export const camera: DeviceCamera = {
  allow: async () => unitCamera.isAllowed,
  QrView: ({ onCode }) => {
    useEffect(() => {
      unitCamera.emit = onCode;
      return () => {
        unitCamera.emit = null;
      };
    }, [onCode]);
    return null;
  },
  // Tests set the photo in `unitPictures`.
  PhotoView: () => null,
};
