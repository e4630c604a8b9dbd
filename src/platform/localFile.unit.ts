import { readFile } from "node:fs/promises";
import { fileURLToPath } from "node:url";
import type { AppendFileToForm } from "./localFile.types";

export const appendFileToForm: AppendFileToForm = async (form, name, uri, fileName, mimeType) => {
  const content = await readFile(fileURLToPath(uri));
  form.append(name, new Blob([content], { type: mimeType }), fileName);
};
