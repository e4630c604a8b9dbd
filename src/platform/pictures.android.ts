import { Directory, File, Paths } from "expo-file-system";
import { launchCameraAsync, requestCameraPermissionsAsync } from "expo-image-picker";
import { expoPictures, firstPicture, pickerOptions } from "./expoPictures";
import type { Pictures } from "./pictures.types";

const keptFiles = new Directory(Paths.document, "photos");

const isKept = (uri: string) => uri.startsWith(keptFiles.uri);

export const pictures: Pictures = {
  ...expoPictures,
  takePhoto: async () => {
    // The camera refuses by itself when the user doesn't allow it.
    await requestCameraPermissionsAsync();
    return firstPicture(await launchCameraAsync(pickerOptions));
  },
  keepFile: async (uri, owner) => {
    if (isKept(uri)) return uri;
    keptFiles.create({ intermediates: true, idempotent: true });
    const file = new File(uri);
    const copy = new File(keptFiles, `${owner}-${file.name}`);
    await file.copy(copy, { overwrite: true });
    return copy.uri;
  },
  isThere: async (uri) => new File(uri).exists,
  deleteKeptFile: async (uri) => {
    if (isKept(uri)) new File(uri).delete();
  },
};
