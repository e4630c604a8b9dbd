import { File } from "expo-file-system";
import type { AppendLocalFile } from "./localFile.types";

// The `fetch` that Expo installs sends whatever gives its bytes. React Native's own kind of part, a
// record with the file's address, it refuses.
export const appendLocalFile: AppendLocalFile = async (form, name, uri, fileName, mimeType) => {
  const file = new File(uri);
  const part = { name: fileName, type: mimeType, bytes: () => file.bytes() };
  form.append(name, part as unknown as Blob);
};
