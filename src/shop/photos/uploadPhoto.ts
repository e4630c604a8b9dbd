import { getApiMode } from "../../backend/api/apiMode";
import { createTroubleLog } from "../../base/appLog";
import { tr } from "../../base/i18n/lookup";
import { readText } from "../../base/reading";
import { isSafeAddress } from "../../base/safeAddress";
import { getBinding } from "../../session/binding";
import { uploadTerminalFile } from "./terminalUpload";

/** Addresses of files are cut where the backend would refuse them. */
export const URL_LENGTH = 2048;

export function isRemotePhoto(value: unknown): boolean {
  return /^https?:\/\//i.test(readText(value).trim());
}

/** Empty on a device that is no terminal. */
export function boundTerminalId(): string {
  return getBinding()?.terminalId ?? "";
}

/** The terminal in whose name the backend can be asked; empty when it can't be. */
export function askingTerminalId(): string {
  return getApiMode() === "real" ? boundTerminalId() : "";
}

const logTrouble = createTroubleLog("photo");

/** Gives the web address of a photo; empty when it could not be sent. Never fails. */
export async function uploadExpensePhotoFirst(uri: string): Promise<string> {
  const address = uri.trim();
  if (isRemotePhoto(address)) return address.slice(0, URL_LENGTH);
  const terminalId = askingTerminalId();
  if (address === "" || terminalId === "") return "";
  const answer = await uploadTerminalFile(terminalId, address);
  // Others will open it, so it must come over a safe line, and whole.
  if (answer.ok && answer.data.url.length <= URL_LENGTH && isSafeAddress(answer.data.url)) {
    void logTrouble("");
    return answer.data.url;
  }
  const status = answer.ok ? "url" : answer.status;
  const code = !answer.ok && answer.is === "refused" ? answer.errorCode : "";
  void logTrouble(tr("expense.photoPending"), `${status} ${code}`.trim());
  return "";
}
