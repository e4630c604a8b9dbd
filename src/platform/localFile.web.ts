import type { AppendFileToForm } from "./localFile.types";

export const appendFileToForm: AppendFileToForm = async (form, name, uri, fileName, mimeType) => {
  const content = await (await fetch(uri)).blob();
  form.append(name, new File([content], fileName, { type: mimeType }));
};
