import { existsSync } from "node:fs";
import { copyFile, readdir, rm } from "node:fs/promises";
import { fileURLToPath } from "node:url";
import type { Picture, Pictures } from "./pictures.types";

/** Lets a test answer for the user. If a value is an error, the call rejects with it. */
type UnitPictures = {
  photo: Picture | Error | null;
  picture: Picture | Error | null;
  /** The address of a scaled picture. */
  scaled: string | Error;
  /** The size and quality of each scaled picture. */
  sizes: object[];
  /** The address of the folder that counts as the device's cache; empty if there is none. */
  cache: string;
};

export const unitPictures: UnitPictures = {
  photo: null,
  picture: null,
  scaled: "",
  sizes: [],
  cache: "",
};

function answer<T>(scripted: T | Error): T {
  if (scripted instanceof Error) throw scripted;
  return scripted;
}

const isKept = (uri: string) => uri.includes("/kept-");
const isCached = (uri: string) =>
  unitPictures.cache !== "" && uri.startsWith(unitPictures.cache) && !isKept(uri);

export const pictures: Pictures = {
  takePhoto: async () => answer(unitPictures.photo),
  pickPicture: async () => answer(unitPictures.picture),
  scaleToJpeg: async (_uri, size, quality) => {
    unitPictures.sizes.push({ ...size, quality });
    return answer(unitPictures.scaled);
  },
  keepFile: async (uri, owner) => {
    if (isKept(uri)) return uri;
    const copy = uri.replace(/[^/]*$/, (name) => `kept-${owner}-${name}`);
    await copyFile(fileURLToPath(uri), fileURLToPath(copy));
    return copy;
  },
  isThere: async (uri) => existsSync(fileURLToPath(uri)),
  deleteKeptFile: async (uri) => {
    if (isKept(uri)) await rm(fileURLToPath(uri));
  },
  listCachedFiles: async () => {
    if (unitPictures.cache === "") return [];
    const names = await readdir(fileURLToPath(unitPictures.cache));
    return names.map((name) => `${unitPictures.cache}/${name}`).filter(isCached);
  },
  deleteCachedFile: async (uri) => {
    if (isCached(uri)) await rm(fileURLToPath(uri), { force: true });
  },
};
