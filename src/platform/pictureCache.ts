import { Image } from "react-native";
import type { CachePicture } from "./pictureCache.types";

export const cachePicture: CachePicture = (address) =>
  Image.prefetch(address).then(
    // Browsers return undefined for a picture that was loaded.
    (isCached) => isCached !== false,
    () => false,
  );
