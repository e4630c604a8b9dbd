import { CameraView, Camera as ExpoCamera } from "expo-camera";
import { useRef, useState } from "react";
import type { Camera, PhotoViewProps, QrViewProps } from "./camera.types";

export const camera: Camera = {
  allow: async () => (await ExpoCamera.requestCameraPermissionsAsync()).granted,
  QrView,
  PhotoView,
};

/** The back camera, or the front one on a tablet that has no other. `onFailure` is called if neither starts. */
function useFacing(onFailure?: () => void) {
  const [facing, setFacing] = useState<"back" | "front">("back");
  const onMountError = () => (facing === "back" ? setFacing("front") : onFailure?.());
  return { facing, onMountError };
}

function QrView({ onCode }: QrViewProps) {
  return (
    <CameraView
      {...useFacing()}
      barcodeScannerSettings={{ barcodeTypes: ["qr"] }}
      onBarcodeScanned={({ data }) => onCode(data)}
      style={{ flex: 1 }}
    />
  );
}

/** Enough for a photo that is scaled down anyway. At full size it would take up more than 50 MB of memory. */
const PICTURE_SIZE = "2592x1944";

function PhotoView({ onReady, onFailure }: PhotoViewProps) {
  const view = useRef<CameraView>(null);
  const takePhoto = async () => {
    const photo = await view.current?.takePictureAsync({ quality: 0.5 });
    if (!photo) throw new Error("The camera is closed.");
    return photo;
  };
  return (
    <CameraView
      ref={view}
      {...useFacing(onFailure)}
      pictureSize={PICTURE_SIZE}
      onCameraReady={() => onReady(takePhoto)}
      style={{ flex: 1 }}
    />
  );
}
