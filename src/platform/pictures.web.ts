import { expoPictures } from "./expoPictures";
import type { Pictures } from "./pictures.types";

/** A picture's address holds as long as the page. */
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
};
