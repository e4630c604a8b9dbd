import { CameraView, Camera as ExpoCamera } from "expo-camera";
import { useRef, useState } from "react";
import type { Camera, PhotoViewProps } from "./camera.types";

export const camera: Camera = {
  allow: async () => (await ExpoCamera.requestCameraPermissionsAsync()).granted,
  QrView: ({ onCode }) => (
    <CameraView
      facing="back"
      barcodeScannerSettings={{ barcodeTypes: ["qr"] }}
      onBarcodeScanned={({ data }) => onCode(data)}
      style={{ flex: 1 }}
    />
  ),
  PhotoView,
};

/** Enough for a photo that is scaled down anyway. At full size it would take up more than 50 MB of memory. */
const PICTURE_SIZE = "2592x1944";

function PhotoView({ onReady, onFailure }: PhotoViewProps) {
  const view = useRef<CameraView>(null);
  const [facing, setFacing] = useState<"back" | "front">("back");
  const takePhoto = async () => {
    const photo = await view.current?.takePictureAsync({ quality: 0.5 });
    if (!photo) throw new Error("The camera is closed.");
    return photo;
  };
  return (
    <CameraView
      ref={view}
      facing={facing}
      pictureSize={PICTURE_SIZE}
      onCameraReady={() => onReady(takePhoto)}
      // A tablet without a back camera takes photos with the other one.
      onMountError={() => (facing === "back" ? setFacing("front") : onFailure())}
      style={{ flex: 1 }}
    />
  );
}
