/** Puts a file of this device into a form. Rejects when the file can't be read. */
export type AppendLocalFile = (
  form: FormData,
  name: string,
  uri: string,
  fileName: string,
  mimeType: string,
) => Promise<void>;
