import { File } from "expo-file-system";
import type { AppendLocalFile } from "./localFile.types";

// Expo's `fetch` sends any form part that has a `bytes` function. It refuses the record with a
// file's address that React Native uses.
export const appendLocalFile: AppendLocalFile = async (form, name, uri, fileName, mimeType) => {
  const file = new File(uri);
  const part = { name: fileName, type: mimeType, bytes: () => file.bytes() };
  form.append(name, part as unknown as Blob);
};
