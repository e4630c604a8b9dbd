import { Camera, CameraView } from "expo-camera";
import type { QrCamera } from "./qrCamera.types";

export const qrCamera: QrCamera = {
  allow: async () => (await Camera.requestCameraPermissionsAsync()).granted,
  View: ({ onCode }) => (
    <CameraView
      facing="back"
      barcodeScannerSettings={{ barcodeTypes: ["qr"] }}
      onBarcodeScanned={({ data }) => onCode(data)}
      style={{ flex: 1 }}
    />
  ),
};
