import { manipulateAsync, SaveFormat } from "expo-image-manipulator";
import {
  type ImagePickerOptions,
  type ImagePickerResult,
  launchImageLibraryAsync,
} from "expo-image-picker";
import type { Picture, Pictures } from "./pictures.types";

export const pickerOptions: ImagePickerOptions = { mediaTypes: ["images"], quality: 0.5 };

export function firstPicture({ assets }: ImagePickerResult): Picture | null {
  return assets?.[0] ?? null;
}

export const expoPictures: Pick<Pictures, "pickPicture" | "scaleToJpeg"> = {
  pickPicture: async () => firstPicture(await launchImageLibraryAsync(pickerOptions)),
  // Of the newer way to do this, the package describes the browser's variant wrongly.
  scaleToJpeg: async (uri, size, quality) => {
    const options = { compress: quality, format: SaveFormat.JPEG };
    return (await manipulateAsync(uri, [{ resize: size }], options)).uri;
  },
};
