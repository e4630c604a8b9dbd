import { useEffect } from "react";
import type { QrCamera } from "./qrCamera.types";

/** Whether the user allows the camera, and how a test holds a code in front of it. */
export const unitQrCamera = {
  isAllowed: false,
  /** null while no camera runs. */
  emit: null as ((code: string) => void) | null,
};

export const qrCamera: QrCamera = {
  allow: async () => unitQrCamera.isAllowed,
  View: ({ onCode }) => {
    useEffect(() => {
      unitQrCamera.emit = onCode;
      return () => {
        unitQrCamera.emit = null;
      };
    }, [onCode]);
    return null;
  },
};
