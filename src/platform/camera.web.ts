import type { DeviceCamera } from "./camera.types";

/**
 * The web app doesn't use the camera. QR readers for browsers may load code from another server
 * while the app runs. Photos come from the file dialog.
 */
export const camera: DeviceCamera = {
  allow: async () => false,
  QrView: () => null,
  PhotoView: () => null,
};
