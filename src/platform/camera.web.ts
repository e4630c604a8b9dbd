import type { Camera } from "./camera.types";

/** None: a reader for browsers may come from a foreign server while the app runs. Photos come from the file dialog. */
export const camera: Camera = {
  allow: async () => false,
  QrView: () => null,
  PhotoView: () => null,
};
