/** Adds a file from this device to a form. Rejects if the file can't be read. */
export type AppendLocalFile = (
  form: FormData,
  name: string,
  uri: string,
  fileName: string,
  mimeType: string,
) => Promise<void>;
