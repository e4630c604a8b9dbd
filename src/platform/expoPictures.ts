import { manipulateAsync, SaveFormat } from "expo-image-manipulator";
import { launchImageLibraryAsync } from "expo-image-picker";
import type { Pictures } from "./pictures.types";

export const expoPictures: Pick<Pictures, "pickPicture" | "scaleToJpeg"> = {
  pickPicture: async () => {
    const { assets } = await launchImageLibraryAsync({ mediaTypes: ["images"], quality: 0.5 });
    return assets?.[0] ?? null;
  },
  // Uses the older function, because the package declares the newer one wrongly for browsers.
  scaleToJpeg: async (uri, size, quality) => {
    const options = { compress: quality, format: SaveFormat.JPEG };
    return (await manipulateAsync(uri, [{ resize: size }], options)).uri;
  },
};
