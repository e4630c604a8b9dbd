import { Image } from "react-native";
import type { CachePicture } from "./pictureCache.types";

export const cachePicture: CachePicture = (address) =>
  Image.prefetch(address).then(
    // Browsers give no value for a picture that is there.
    (isCached) => isCached !== false,
    () => false,
  );
