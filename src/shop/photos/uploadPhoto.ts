import { getApiMode } from "../../backend/api/apiMode";
import { createProblemLog } from "../../base/appLog";
import { tr } from "../../base/i18n/lookup";
import { readText } from "../../base/reading";
import { isSafeUrl } from "../../base/safeAddress";
import { getBinding } from "../../session/binding";
import { uploadTerminalFile } from "./terminalUpload";

/** The longest web address of a photo that the backend can store. It cuts off longer ones. */
export const MAX_URL_LENGTH = 2048;

export function isRemotePhoto(value: unknown): boolean {
  return /^https?:\/\//i.test(readText(value).trim());
}

/** The id of the terminal to which this device is bound; empty if it isn't bound. */
export function boundTerminalId(): string {
  return getBinding()?.terminalId ?? "";
}

/**
 * The terminal's id for requests to the backend; empty if this device has no terminal or no
 * backend.
 */
export function terminalIdForRequests(): string {
  return getApiMode() === "real" ? boundTerminalId() : "";
}

const logUploadProblem = createProblemLog("photo");

/**
 * Uploads a photo and returns its web address; empty if that fails. A photo that already has a web
 * address isn't uploaded again. Never rejects.
 */
export async function uploadExpensePhotoFirst(uri: string): Promise<string> {
  const address = uri.trim();
  if (isRemotePhoto(address)) return address.slice(0, MAX_URL_LENGTH);
  const terminalId = terminalIdForRequests();
  if (address === "" || terminalId === "") return "";
  const answer = await uploadTerminalFile(terminalId, address);
  // Other devices will open this address, so it must be complete and use HTTPS.
  if (answer.ok && answer.data.url.length <= MAX_URL_LENGTH && isSafeUrl(answer.data.url)) {
    void logUploadProblem("");
    return answer.data.url;
  }
  const status = answer.ok ? "url" : answer.status;
  const code = !answer.ok && answer.is === "refused" ? answer.errorCode : "";
  void logUploadProblem(tr("expense.photoPending"), `${status} ${code}`.trim());
  return "";
}
