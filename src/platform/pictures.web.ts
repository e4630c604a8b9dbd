import { expoPictures } from "./expoPictures";
import type { Pictures } from "./pictures.types";

/** Pictures aren't copied in browsers. Their addresses work until the page is closed. */
export const pictures: Pictures = {
  ...expoPictures,
  takePhoto: null,
  keepFile: async (uri) => uri,
  isThere: (uri) =>
    fetch(uri).then(
      ({ ok }) => ok,
      () => false,
    ),
  deleteKeptFile: async () => {},
  listCachedFiles: async () => [],
  deleteCachedFile: async () => {},
};
