import { readFile } from "node:fs/promises";
import { fileURLToPath } from "node:url";
import type { AppendLocalFile } from "./localFile.types";

export const appendLocalFile: AppendLocalFile = async (form, name, uri, fileName, mimeType) => {
  const content = await readFile(fileURLToPath(uri));
  form.append(name, new Blob([content], { type: mimeType }), fileName);
};
