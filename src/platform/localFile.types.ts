/**
 * Adds a file from this device to a form. Rejects if the file can't be read. On Android, the file
 * is only read when the form is sent, so that request rejects instead.
 */
export type AppendFileToForm = (
  form: FormData,
  name: string,
  uri: string,
  fileName: string,
  mimeType: string,
) => Promise<void>;
