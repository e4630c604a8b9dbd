import { CameraView, Camera as ExpoCamera } from "expo-camera";
import { useRef, useState } from "react";
import type { DeviceCamera, PhotoViewProps, QrViewProps } from "./camera.types";

export const camera: DeviceCamera = {
  allow: async () => (await ExpoCamera.requestCameraPermissionsAsync()).granted,
  QrView,
  PhotoView,
};

/**
 * Chooses the back camera, or the front one if the back one can't be started. Calls `onFailure` if
 * neither starts.
 */
function useCameraChoice(onFailure?: () => void) {
  const [facing, setFacing] = useState<"back" | "front">("back");
  const onMountError = () => (facing === "back" ? setFacing("front") : onFailure?.());
  return { facing, onMountError };
}

function QrView({ onCode }: QrViewProps) {
  return (
    <CameraView
      {...useCameraChoice()}
      barcodeScannerSettings={{ barcodeTypes: ["qr"] }}
      onBarcodeScanned={({ data }) => onCode(data)}
      style={{ flex: 1 }}
    />
  );
}

/**
 * The size of a photo in pixels, or the nearest one that the camera supports. At the camera's full
 * size, a photo would take more than 50 MB of memory, and photos are scaled down anyway.
 */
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
      {...useCameraChoice(onFailure)}
      pictureSize={PICTURE_SIZE}
      onCameraReady={() => onReady(takePhoto)}
      style={{ flex: 1 }}
    />
  );
}
