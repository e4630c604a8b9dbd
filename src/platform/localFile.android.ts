import { File } from "expo-file-system";
import type { AppendLocalFile } from "./localFile.types";

// Expo's `fetch` sends any form part that has a `bytes` function. It refuses an object with the
// file's address, which React Native's own `fetch` needs.
export const appendLocalFile: AppendLocalFile = async (form, name, uri, fileName, mimeType) => {
  const file = new File(uri);
  const part = { name: fileName, type: mimeType, bytes: () => file.bytes() };
  form.append(name, part as unknown as Blob);
};
