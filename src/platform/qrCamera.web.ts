import type { QrCamera } from "./qrCamera.types";

/** None: a reader for browsers may come from a foreign server while the app runs. */
export const qrCamera: QrCamera = { allow: async () => false, View: () => null };
