import { act, fireEvent, render, screen, waitFor } from "@testing-library/react-native";
import { Camera } from "expo-camera";
import { DeviceScreen } from "../../tests/unit/DeviceScreen";
import { initDb } from "../base/db/database";
import { setLang } from "../base/i18n/language";
import { camera } from "../platform/camera";
import { pictures } from "../platform/pictures";
import { takePhoto } from "../shop/photos/preparePhoto";
import { PhotoCamera } from "./PhotoCamera";

/**
 * The mocked camera: the properties of its view, and functions that end each photo that was
 * started.
 */
const mockDevice = {
  view: null as { onCameraReady: () => void; onMountError: () => void; facing: string } | null,
  photos: [] as { resolve: (photo: object) => void; reject: (error: Error) => void }[],
};
const mockOpenGallery = jest.fn(async () => ({ assets: null }));

jest.mock("expo-camera", () => {
  const { Component } = require("react");
  class CameraView extends Component {
    takePictureAsync() {
      return new Promise((resolve, reject) => mockDevice.photos.push({ resolve, reject }));
    }
    render() {
      mockDevice.view = this.props;
      return null;
    }
  }
  return { CameraView, Camera: { requestCameraPermissionsAsync: jest.fn() } };
});
jest.mock("expo-image-picker", () => ({ launchImageLibraryAsync: () => mockOpenGallery() }));
// Uses the Android code, as a tablet does.
jest.mock("../platform/camera", () => jest.requireActual("../platform/camera.android"));
jest.mock("../platform/pictures", () => jest.requireActual("../platform/pictures.android"));

const FAILURE_TEXT = "Failed to open photo - try again.";
const picture = { uri: "file:///a.jpg", width: 1200, height: 900 };
const findShutter = () => screen.getByRole("button", { name: "Take Photo" });

const setCameraPermission = (granted: boolean) =>
  jest.mocked(Camera.requestCameraPermissionsAsync).mockResolvedValue({ granted } as never);

/**
 * Opens the camera. `photo` resolves with the path of the photo, or an empty text if the user took
 * none.
 */
async function openCamera(): Promise<{ photo: Promise<string> }> {
  const photo = takePhoto();
  await act(async () => {});
  act(() => mockDevice.view?.onCameraReady());
  return { photo };
}

const runAndWait = (change: () => void) => act(async () => change());

beforeEach(() => {
  setLang("en");
  setCameraPermission(true);
  mockDevice.photos = [];
  mockOpenGallery.mockClear();
  render(
    <DeviceScreen>
      <PhotoCamera />
    </DeviceScreen>,
  );
});

test("two taps on the shutter take one photo, which goes to the screen that requested it", async () => {
  const { photo } = await openCamera();
  // Both taps happen before the button is rendered again.
  act(() => {
    fireEvent.press(findShutter());
    fireEvent.press(findShutter());
  });
  expect(mockDevice.photos).toHaveLength(1);
  await runAndWait(() => mockDevice.photos[0]?.resolve(picture));
  expect(await photo).toBe(picture.uri);
  expect(screen.queryByRole("button")).toBeNull();
});

test("a photo that is ready only after the camera was closed is deleted, and isn't used for the next request", async () => {
  await initDb();
  const deleteFile = jest.spyOn(pictures, "deleteCachedFile");
  const { photo } = await openCamera();
  fireEvent.press(findShutter());
  fireEvent.press(screen.getByRole("button", { name: "Back" }));
  expect(await photo).toBe("");
  expect(mockOpenGallery).toHaveBeenCalledTimes(1);

  const next = await openCamera();
  await runAndWait(() => mockDevice.photos[0]?.resolve(picture));
  fireEvent.press(findShutter());
  await runAndWait(() => mockDevice.photos[1]?.resolve({ ...picture, uri: "file:///b.jpg" }));
  expect(await next.photo).toBe("file:///b.jpg");
  await waitFor(() => expect(deleteFile.mock.calls).toEqual([[picture.uri]]));
});

test("the user can take a photo again after it failed", async () => {
  const { photo } = await openCamera();
  fireEvent.press(findShutter());
  await runAndWait(() => mockDevice.photos[0]?.reject(new Error("Camera is closed")));
  screen.getByText(FAILURE_TEXT);
  fireEvent.press(findShutter());
  await runAndWait(() => mockDevice.photos[1]?.resolve(picture));
  expect(await photo).toBe(picture.uri);
});

test("a tablet without a back camera uses the front one", async () => {
  await openCamera();
  expect(mockDevice.view?.facing).toBe("back");
  act(() => mockDevice.view?.onMountError());
  expect(mockDevice.view?.facing).toBe("front");
  expect(screen.queryByText(FAILURE_TEXT)).toBeNull();
  act(() => mockDevice.view?.onMountError());
  screen.getByText(FAILURE_TEXT);

  render(<camera.QrView onCode={jest.fn()} />);
  act(() => mockDevice.view?.onMountError());
  expect(mockDevice.view?.facing).toBe("front");
});

test("a refused camera permission is reported and opens no camera", async () => {
  setCameraPermission(false);
  await expect(pictures.takePhoto?.()).rejects.toMatchObject({
    code: expect.stringMatching(/permission/i),
  });
  expect(screen.queryByRole("button")).toBeNull();
});
