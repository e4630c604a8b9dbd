import { File } from "expo-file-system";
import type { AppendFileToForm } from "./localFile.types";

// Expo's `fetch` sends any form part that has a `bytes` function. It refuses an object with the
// file's address, which React Native's own `fetch` needs.
export const appendFileToForm: AppendFileToForm = async (form, name, uri, fileName, mimeType) => {
  const file = new File(uri);
  const part = { name: fileName, type: mimeType, bytes: () => file.bytes() };
  form.append(name, part as unknown as Blob);
};
