import { Directory, File, Paths } from "expo-file-system";
import { camera } from "./camera";
import { expoPictures } from "./expoPictures";
import { requestPhoto } from "./photoRequest";
import type { Pictures } from "./pictures.types";

const keptFilesFolder = new Directory(Paths.document, "photos");

/** The folders to which Expo's camera, gallery dialog and scaling write. Nothing else uses them. */
const cacheFolders = ["Camera", "ImagePicker", "ImageManipulator"].map(
  (name) => new Directory(Paths.cache, name),
);

const NO_PERMISSION = "ERR_CAMERA_PERMISSION";

const isKept = (uri: string) => uri.startsWith(keptFilesFolder.uri);

export const pictures: Pictures = {
  ...expoPictures,
  // Uses the app's own camera. The system's camera app may need so much memory that Android ends
  // this app.
  takePhoto: async () => {
    if (await camera.allow()) return requestPhoto();
    throw Object.assign(new Error("The user doesn't allow the camera."), { code: NO_PERMISSION });
  },
  keepFile: async (uri, owner) => {
    if (isKept(uri)) return uri;
    keptFilesFolder.create({ intermediates: true, idempotent: true });
    const file = new File(uri);
    const copy = new File(keptFilesFolder, `${owner}-${file.name}`);
    await file.copy(copy, { overwrite: true });
    return copy.uri;
  },
  isThere: async (uri) => new File(uri).exists,
  deleteKeptFile: async (uri) => {
    if (isKept(uri)) new File(uri).delete();
  },
  // `list()` would make several native calls for each file. Earlier versions of the app have left
  // tens of thousands, and the app couldn't react to taps meanwhile.
  listCachedFiles: async () =>
    cacheFolders.flatMap((folder) => (folder.info().files ?? []).map((name) => folder.uri + name)),
  deleteCachedFile: async (uri) => {
    if (!cacheFolders.some((folder) => uri.startsWith(folder.uri))) return;
    const file = new File(uri);
    if (file.exists) file.delete();
  },
};
